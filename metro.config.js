const { getConfig } = require('expo/config');
const { getDefaultConfig } = require('expo/metro-config');

const { exp } = getConfig(__dirname, { isPublicConfig: true, skipSDKVersionRequirement: true });
const { resolver, transformer, ...rest } = getDefaultConfig(__dirname);

module.exports = {
  ...rest,

  // In a browser, the app's configuration is part of the code. Without this, a build with other
  // settings would find the code of the last one in the cache, and its settings with it.
  cacheVersion: JSON.stringify(exp),

  transformer: {
    ...transformer,
    // Modules run when they are first used, so that the first screen waits only for its own.
    getTransformOptions: async () => ({
      transform: { experimentalImportSupport: true, inlineRequires: true },
    }),
  },

  resolver: {
    ...resolver,
    resolveRequest(context, name, platform) {
      // Zod's messages in 50 languages, a tenth of the app's code. The app has its own.
      const isZod = /[\\/]zod[\\/]/.test(context.originModulePath);
      if (isZod && name === '../locales/index.js') return { type: 'empty' };
      return context.resolveRequest(context, name, platform);
    },
  },
};
