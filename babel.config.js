// Development takes Expo's own settings; what follows makes the code of a build start faster.
const WORKLETS = ['react-native-worklets/plugin', { omitNativeOnlyData: true }];

module.exports = (api) => {
  const isDev = api.caller((caller) => caller?.isDev);
  const isWeb = api.caller((caller) => caller?.platform === 'web');
  if (isDev) return { presets: ['babel-preset-expo'] };
  const plugins = ['./scripts/direct-imports.cjs'];
  if (!isWeb) return { presets: ['babel-preset-expo'], plugins };

  // Animations carry their source along for the phone's display thread, which no browser has. The
  // libraries need no plugin there at all.
  return {
    presets: [['babel-preset-expo', { worklets: false, reanimated: false }]],
    plugins,
    overrides: [{ exclude: /node_modules/, plugins: [WORKLETS] }],
  };
};
