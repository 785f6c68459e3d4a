/**
 * In a build for browsers, what the app's own code asks for with `import()` comes with the screens
 * that src/shell/route-files.tsx fetches. Each in a file of its own would have much in common with
 * the others, and the bundler puts that into a file which is fetched before the first screen.
 */
module.exports = ({ template }) => {
  const late = template.expression("require('@/shell/route-files').laterModule(NAME)");
  return {
    visitor: {
      ImportExpression(path) {
        const NAME = path.node.source;
        if (NAME.value?.startsWith('@/')) path.replaceWith(late({ NAME }));
      },
      CallExpression(path) {
        const [NAME] = path.node.arguments;
        if (path.node.callee.type !== 'Import' || !NAME.value?.startsWith('@/')) return;
        path.replaceWith(late({ NAME }));
      },
    },
  };
};
