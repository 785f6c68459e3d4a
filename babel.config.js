// Development takes Expo's own settings; what follows makes the code of a build start faster.
const WORKLETS = ['react-native-worklets/plugin', { omitNativeOnlyData: true }];
const LATE_SCHEMAS = './scripts/late-schemas.cjs';
const LATE_IMPORTS = './scripts/late-imports.cjs';

const isGallery = process.env.VELNO_ROUTES === 'gallery';

const ownCode = (...plugins) => [{ exclude: /node_modules/, plugins }];

module.exports = (api) => {
  const isDev = api.caller((caller) => caller?.isDev);
  // None when the bundler asks only what it may take from its cache.
  const platform = api.caller((caller) => caller?.platform);
  if (isDev || !platform) return { presets: ['babel-preset-expo'] };
  if (platform !== 'web') {
    return { presets: ['babel-preset-expo'], overrides: ownCode(LATE_SCHEMAS) };
  }

  // Animations carry their source along for the phone's display thread, which no browser has. The
  // libraries need no plugin there at all.
  return {
    presets: [['babel-preset-expo', { worklets: false, reanimated: false }]],
    overrides: ownCode(WORKLETS, LATE_SCHEMAS, ...(isGallery ? [] : [LATE_IMPORTS])),
  };
};
