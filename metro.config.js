const { getConfig } = require('expo/config');
const { getDefaultConfig } = require('expo/metro-config');

const { exp } = getConfig(__dirname, { isPublicConfig: true, skipSDKVersionRequirement: true });

// In a browser, the app's configuration is part of the code. Without this, a build with other
// settings would find the code of the last one in the cache, and its settings with it.
module.exports = { ...getDefaultConfig(__dirname), cacheVersion: JSON.stringify(exp) };
