import type { ConfigContext, ExpoConfig } from 'expo/config';

// The gallery of UI components is built from the same code with another folder of routes.
const ROUTES = { app: 'src/routes', gallery: 'tests/gallery/routes' };

function routesRoot(): string {
  const chosen = process.env.VELNO_ROUTES ?? 'app';
  if (chosen === 'app' || chosen === 'gallery') return ROUTES[chosen];
  throw new Error(`VELNO_ROUTES must be "app" or "gallery", not "${chosen}".`);
}

export default (_: ConfigContext): ExpoConfig => ({
  name: 'Velno',
  slug: 'velno',
  version: '1.0.0',
  scheme: 'velno',
  orientation: 'portrait',
  userInterfaceStyle: 'automatic',
  icon: './assets/icon.png',
  android: {
    package: 'app.velno',
    allowBackup: false,
    adaptiveIcon: { foregroundImage: './assets/adaptive-icon.png', backgroundColor: '#0B6E64' },
  },
  web: { bundler: 'metro', output: 'single', favicon: './assets/favicon.png' },
  plugins: [
    ['expo-router', { root: routesRoot(), sitemap: false }],
    ['expo-splash-screen', { image: './assets/splash.png', imageWidth: 160, backgroundColor: '#F6F7F9' }],
    'expo-secure-store',
    'expo-font',
  ],
  experiments: { typedRoutes: false },
});
