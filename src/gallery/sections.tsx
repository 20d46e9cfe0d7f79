/*
 * Gathers the sections of the gallery in the order of their tabs.
 */
import { Buttons } from './Buttons';
import { Choices } from './Choices';
import { Fields } from './Fields';
import { KeptPictures } from './KeptPictures';
import { Lists } from './Lists';
import { Media } from './Media';
import { Overlays } from './Overlays';
import { States } from './States';
import { Texts } from './Texts';

/**
 * The place in the array joins a tab with its page and is the number after # in the address: #3
 * opens List. An entry put in between shifts those behind it.
 */
export const sections = [
  { name: 'Buttons', view: Buttons },
  { name: 'Choices', view: Choices },
  { name: 'Fields', view: Fields },
  { name: 'List', view: Lists },
  { name: 'States', view: States },
  { name: 'Texts', view: Texts },
  { name: 'Media', view: Media },
  { name: 'Overlays', view: Overlays },
  { name: 'Kept pictures', view: KeptPictures },
];
