// The app's entry in a browser. What every screen needs runs while the stored data is fetched.
import '@/store/store';
import Ionicons from '@expo/vector-icons/Ionicons';
import { registerRootComponent } from 'expo';
import 'expo-router';
import { App } from 'expo-router/build/qualified-entry';
import 'react-native';
import { clock } from '@/platform/clock';
import { hydrationState, subscribeHydration } from '@/store/hydration';
import { finishCutShortWipe } from './finish-wipe';

finishCutShortWipe();

// The first icon drawn would else wait for the font, give up after 12 seconds, and stay away. Once the
// font was asked for, an icon shows whenever it comes.
Ionicons.loadFont().catch(() => undefined);

/** Data that takes longer than this to load is waited for on the screen. */
const PATIENCE_MS = 100;

let drawn = false;

/** The browser is spared a first drawing without data, which costs it as much as the second. */
function draw(): void {
  if (drawn) return;
  drawn = true;
  // The router's own entry brings the tools to develop with. It also draws the first screen in many
  // small steps, with an empty frame after each.
  if (!__DEV__) registerRootComponent(App);
  else if (window.isSecureContext) require('expo-router/entry');
  else sayWhereToOpen();
}

/** Over the network, the development server has no https, without which a browser encrypts nothing. */
function sayWhereToOpen(): void {
  const { hostname, port } = window.location;
  document.body.textContent =
    'Browsers offer the encryption that Velno needs only at localhost: run ' +
    `“ssh -L ${port}:localhost:${port} ${hostname}” on this device, and open http://localhost:${port}.`;
}

subscribeHydration(() => {
  if (hydrationState().status === 'ready') draw();
});
clock.after(PATIENCE_MS, draw);
