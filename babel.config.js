// Development takes Expo's own settings; what follows makes the code of a build start faster.
const WORKLETS = ['react-native-worklets/plugin', { omitNativeOnlyData: true }];

module.exports = (api) => {
  const isDev = api.caller((caller) => caller?.isDev);
  const isWeb = api.caller((caller) => caller?.platform === 'web');
  if (isDev || !isWeb) return { presets: ['babel-preset-expo'] };

  // Animations carry their source along for the phone's display thread, which no browser has. The
  // libraries need no plugin there at all.
  return {
    presets: [['babel-preset-expo', { worklets: false, reanimated: false }]],
    overrides: [{ exclude: /node_modules/, plugins: [WORKLETS] }],
  };
};
