import '#ui/theme.css';
import './app/layers.css';
import { h, render } from 'preact';
import { untilArrived } from '#core/code/fetchCode';
import { restWhileScrolling } from '#ui/motion';
import { readNumbersAsPixels } from '#ui/pixelStyles';
import { takeSecondTaps } from '#ui/press/secondTaps';
import { leaveLastLook } from './app/lastLook';
import { RootView } from './app/RootView';
import { startApp } from './app/start';

const root = document.getElementById('app') as HTMLElement;
readNumbersAsPixels();
restWhileScrolling();
takeSecondTaps();
// Not awaited: what is loaded on the way there would wait for this file to end.
void startApp().then(() => {
  if (document.querySelector('#start.failed')) return; // a part is missing, and only a new start brings it
  root.replaceChildren();
  render(h(RootView, null), root);
  leaveLastLook();
  void untilArrived(() => import('./app/startLater')).then(({ startLater }) => startLater());
});
