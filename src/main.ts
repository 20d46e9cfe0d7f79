import '#ui/theme.css';
import './app/layers.css';
import { h, render } from 'preact';
import { RootView } from './app/RootView';
import { startApp, startLater } from './app/start';

const root = document.getElementById('app') as HTMLElement;
await startApp();
root.replaceChildren();
render(h(RootView, null), root);
void startLater();
