const { mkdirSync, readdirSync, writeFileSync } = require('node:fs');
const { dirname, join } = require('node:path');
const { getConfig } = require('expo/config');
const { getDefaultConfig } = require('expo/metro-config');

const { exp } = getConfig(__dirname, { isPublicConfig: true, skipSDKVersionRequirement: true });

/** The names of the app's route files, in a file that its code can read. */
function listRoutes() {
  const list = join(__dirname, '.expo/route-names.json');
  const files = readdirSync(join(__dirname, 'src/routes'), { recursive: true });
  const names = files.filter((file) => file.endsWith('.tsx')).sort();
  mkdirSync(dirname(list), { recursive: true });
  writeFileSync(list, JSON.stringify(names.map((name) => `./${name.replaceAll('\\', '/')}`)));
  return list;
}

/** What the app that is built for browsers has in the place of other modules. */
const BROWSER_MODULES =
  process.env.VELNO_ROUTES === 'gallery'
    ? {}
    : {
        'expo-router/_ctx': join(__dirname, 'src/shell/route-files.tsx'),
        './route-names': listRoutes(),
      };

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
      const filePath = platform === 'web' && !context.dev && BROWSER_MODULES[name];
      if (filePath) return { type: 'sourceFile', filePath };
      return context.resolveRequest(context, name, platform);
    },
  },
};
