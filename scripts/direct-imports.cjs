// A Babel plugin for builds to ship. An import from an index becomes an import from the module behind
// it: an index brings along, and runs, every module that it names, and the app's first screen would
// wait for all of them.
const { createHash } = require('node:crypto');
const { existsSync, readdirSync, readFileSync } = require('node:fs');
const { dirname, join, resolve } = require('node:path');

const SOURCE = resolve(__dirname, '../src');

const ALL_OF = /^export \* from '(\..+)';$/gm;
const SOME_OF = /^export \{([^}]+)\} from '(\..+)';$/gm;
const DECLARED = /^export (?:async )?(?:const|function|class) (\w+)/gm;

const known = new Map();

/** Where each value that a module offers is declared. Types are left out: a build has none. */
function exportsOf(file) {
  const earlier = known.get(file);
  if (earlier) return earlier;
  const found = new Map();
  known.set(file, found);

  const code = readFileSync(file, 'utf8');
  const exportsAt = (path) => {
    const target = resolve(dirname(file), path);
    return exportsOf([`${target}.ts`, `${target}.tsx`, join(target, 'index.ts')].find(existsSync));
  };
  for (const [, name] of code.matchAll(DECLARED)) found.set(name, { file, name });
  for (const [, path] of code.matchAll(ALL_OF)) {
    for (const [name, origin] of exportsAt(path)) found.set(name, origin);
  }
  for (const [, names, path] of code.matchAll(SOME_OF)) {
    for (const entry of names.split(',')) {
      const [name, as = name] = entry.trim().split(' as ');
      const origin = exportsAt(path).get(name);
      if (origin) found.set(as, origin);
    }
  }
  return found;
}

/** The index that an import means, if it means one. */
function indexFile(from, importer) {
  const folder = from.startsWith('@/') ? join(SOURCE, from.slice(2)) : resolve(dirname(importer), from);
  if (!folder.startsWith(SOURCE) || existsSync(`${folder}.ts`) || existsSync(`${folder}.tsx`)) return;
  const file = join(folder, 'index.ts');
  if (existsSync(file)) return file;
}

module.exports = ({ types }) => ({
  visitor: {
    Program(program, { filename }) {
      if (!filename.startsWith(SOURCE)) return;
      for (const statement of program.get('body')) {
        if (!statement.isImportDeclaration() || statement.node.importKind === 'type') continue;
        const { source, specifiers } = statement.node;
        const index = /^[@.]/.test(source.value) && indexFile(source.value, filename);
        if (!index) continue;
        const origins = exportsOf(index);
        statement.replaceWithMultiple(
          specifiers.map((specifier) => {
            const origin = origins.get(specifier.imported?.name);
            if (!origin) return types.importDeclaration([specifier], types.cloneNode(source));
            return types.importDeclaration(
              [types.importSpecifier(specifier.local, types.identifier(origin.name))],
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
    if (!/(^|[\\/])index\.ts$/.test(file)) continue;
    hash.update(JSON.stringify([file, ...exportsOf(join(SOURCE, file))]));
  }
  return hash.digest('hex');
};
