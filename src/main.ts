import '#ui/theme.css';
import './app/layers.css';
import { h, render } from 'preact';
import { readNumbersAsPixels } from '#ui/pixelStyles';
import { RootView } from './app/RootView';
import { startApp, startLater } from './app/start';

const root = document.getElementById('app') as HTMLElement;
readNumbersAsPixels();
await startApp();
root.replaceChildren();
render(h(RootView, null), root);
void startLater();
