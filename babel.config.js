module.exports = (api) => {
  const isWeb = api.caller((caller) => caller?.platform === 'web');
  const isDev = api.caller((caller) => caller?.isDev);
  return {
    presets: [['babel-preset-expo', { web: { worklets: false, reanimated: false } }]],
    plugins: isDev ? [] : ['./scripts/direct-imports.cjs'],
    // Animations carry their source along for the phone's display thread, which no browser has. The
    // libraries need no plugin there at all.
    overrides: isWeb
      ? [{ exclude: /node_modules/, plugins: [['react-native-worklets/plugin', { omitNativeOnlyData: true }]] }]
      : [],
  };
};
