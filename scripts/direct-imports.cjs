// A Babel plugin for builds to ship. An import from an index becomes an import from the module
// behind it: an index brings along, and runs, every module that it names, and the first screen
// would wait for all of them. A name that it can't follow to a module ends the build.
const { createHash } = require('node:crypto');
const { existsSync, readdirSync, readFileSync } = require('node:fs');
const { basename, dirname, join, relative, resolve } = require('node:path');

const SOURCE = resolve(__dirname, '../src');

const ALL_OF = /^export \* from '(.+)';$/gm;
const SOME_OF = /^export \{([^}]+)\} from '(.+)';$/gm;
const DECLARED = /^export (?:async )?(?:const|function|class) (\w+)/gm;

/** The module of ours that an import means, if it means one. */
function moduleFile(from, importer) {
  if (!/^(@\/|\.)/.test(from)) return;
  const path = resolve(dirname(importer), from.replace(/^@/, SOURCE));
  return [`${path}.ts`, `${path}.tsx`, join(path, 'index.ts')].find(existsSync);
}

const known = new Map();

/** Where each value that a module offers is declared. Types are left out: a build has none. */
function exportsOf(file) {
  const earlier = known.get(file);
  if (earlier) return earlier;
  const found = new Map();
  known.set(file, found);
  if (!file) return found;

  const code = readFileSync(file, 'utf8');
  for (const [, from] of code.matchAll(ALL_OF)) {
    for (const [name, origin] of exportsOf(moduleFile(from, file))) found.set(name, origin);
  }
  for (const [, names, from] of code.matchAll(SOME_OF)) {
    for (const entry of names.split(',')) {
      const [name, as = name] = entry.trim().split(' as ');
      const origin = exportsOf(moduleFile(from, file)).get(name);
      if (origin) found.set(as, origin);
    }
  }
  for (const [, name] of code.matchAll(DECLARED)) found.set(name, { file, name });
  return found;
}

module.exports = ({ types }) => ({
  visitor: {
    Program(program, { filename }) {
      if (!filename.startsWith(SOURCE)) return;
      for (const statement of program.get('body')) {
        if (!statement.isImportDeclaration() || statement.node.importKind === 'type') continue;
        const { source, specifiers } = statement.node;
        const index = moduleFile(source.value, filename);
        // An import without names is there for what the index does when it runs.
        if (!index || basename(index) !== 'index.ts' || specifiers.length === 0) continue;
        const values = specifiers.filter(({ importKind }) => importKind !== 'type');
        statement.replaceWithMultiple(
          values.map(({ imported, local }) => {
            const origin = exportsOf(index).get(imported?.name);
            if (!origin) {
              throw statement.buildCodeFrameError(
                `No module behind ${relative(SOURCE, index)} seems to declare "${local.name}". ` +
                  'Begin a line there with "export const", "export function" or "export class" ' +
                  'and its name, or import it from the module itself.',
              );
            }
            return types.importDeclaration(
              [types.importSpecifier(local, types.identifier(origin.name))],
              types.stringLiteral(origin.file.replace(/\.tsx?$/, '')),
            );
          }),
        );
      }
      program.scope.crawl();
    },
  },
});

/** Changes whenever a value moves to another module: what was built before is then out of date. */
module.exports.fingerprint = () => {
  const hash = createHash('sha256').update(readFileSync(__filename));
  for (const file of readdirSync(SOURCE, { recursive: true }).sort()) {
    if (basename(file) !== 'index.ts') continue;
    hash.update(JSON.stringify([file, ...exportsOf(join(SOURCE, file))]));
  }
  return hash.digest('hex');
};
