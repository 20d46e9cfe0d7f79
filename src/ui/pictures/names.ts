/*
 * Turns the keys of the picture tables into a union of full names, so that a misspelt one fails
 * type checking. The imports are types only and leave nothing in the running program; a key added
 * to one of these tables becomes a valid name without a change here.
 */
import type championship from './table/championship.json';
import type channel from './table/channel.json';
import type channel1v1 from './table/channel_1v1.json';
import type checkIn from './table/check_in.json';
import type closeFriend from './table/close_friend.json';
import type common from './table/common.json';
import type component from './table/component.json';
import type defaults from './table/default.json';
import type entertainment from './table/entertainment.json';
import type game from './table/game.json';
import type gameCardBg from './table/game_card_bg.json';
import type group from './table/group.json';
import type guide from './table/guide.json';
import type home from './table/home.json';
import type login from './table/login.json';
import type tab from './table/tab.json';
import type update from './table/update.json';

/**
 * Each property name becomes the folder in the path, whatever its import is called: a key `a.webp`
 * under `channel_1v1` gives `assets/channel_1v1/a.webp`.
 */
interface Table {
  championship: typeof championship;
  channel: typeof channel;
  channel_1v1: typeof channel1v1;
  check_in: typeof checkIn;
  close_friend: typeof closeFriend;
  common: typeof common;
  component: typeof component;
  default: typeof defaults;
  entertainment: typeof entertainment;
  game: typeof game;
  game_card_bg: typeof gameCardBg;
  group: typeof group;
  guide: typeof guide;
  home: typeof home;
  login: typeof login;
  tab: typeof tab;
  update: typeof update;
}

/** Every picture that the app can draw. */
export type PictureName = { [Group in keyof Table]: `assets/${Group}/${keyof Table[Group] & string}` }[keyof Table];
