const config = require('../../metro.config');

const { resolveRequest } = config.resolver;

module.exports = {
  ...config,
  resolver: {
    ...config.resolver,
    // The libraries for animations run in their script form: the stand-in has no display thread.
    resolveRequest(context, name, platform) {
      const isOwn = /[\\/]react-native-(worklets|reanimated)[\\/]/.test(context.originModulePath);
      const inScript = isOwn && name.startsWith('.') && { preferNativePlatform: false };
      return resolveRequest({ ...context, ...inScript }, name, platform);
    },
  },
};
