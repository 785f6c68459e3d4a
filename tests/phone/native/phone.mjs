/*
 * Puts the actions a test can take on the simulated phone into one global object, and turns them
 * into the events and view calls that the app answers to.
 */
import { holdTimers, releaseTimers } from './engine.mjs';
import { answerPrompt, openLink } from './expo-modules.mjs';
import { appModule, emit, reportCount } from './react-modules.mjs';
import { closeWindow, press, settle, shownText, type } from './views.mjs';

/** What can be done with the phone. */
globalThis.phone = {
  start: () =>
    appModule('AppRegistry').runApplication('main', { rootTag: 1, initialProps: {}, fabric: true }),
  open(path) {
    const url = `velno:/${path}`;
    emit('url', { url });
    openLink(url);
  },
  leave() {
    emit('appStateDidChange', { app_state: 'background' });
    holdTimers();
  },
  comeBack() {
    releaseTimers();
    emit('appStateDidChange', { app_state: 'active' });
  },
  goBack() {
    // The app hears of the button only when no window is open to take it.
    if (!closeWindow()) emit('hardwareBackPress', {});
  },
  answerPrompt,
  press,
  type,
  settle,
  reportCount,
  shownText,
};
