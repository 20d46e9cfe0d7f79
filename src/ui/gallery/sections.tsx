/*
 * Pairs the name of each gallery section with the component that draws it, in a fixed order.
 */
import { Buttons } from './Buttons';
import { Choices } from './Choices';
import { Fields } from './Fields';
import { Lists } from './Lists';
import { States } from './States';

export const sections = [
  { name: 'Buttons', view: Buttons },
  { name: 'Choices', view: Choices },
  { name: 'Fields', view: Fields },
  { name: 'List', view: Lists },
  { name: 'States', view: States },
];
