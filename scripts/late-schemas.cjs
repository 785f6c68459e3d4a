/**
 * Makes the schemas of a build when they are first used. They stand beside the constants, defaults
 * and rules of their topic, which the first screen needs, and take longer to make than that screen
 * to draw. `const XSchema = z.object(...)` becomes a function that makes it once, and so does every
 * constant that is made of schemas.
 */
module.exports = ({ types: t, template }) => {
  const late = template.statements('var MADE; function NAME() { return MADE || (MADE = VALUE); }');
  const exported = template.statement(
    'Object.defineProperty(exports, KEY, { enumerable: true, get: NAME });',
  );

  /** Whether the value needs a schema as soon as it is made. */
  function isMadeOfSchemas(value, lateNames) {
    if (value.isFunction()) return false;
    let found = false;
    value.traverse({
      Function: (inner) => inner.skip(),
      Identifier(used) {
        if (!used.isReferencedIdentifier()) return;
        const { name } = used.node;
        found ||= name === 'z' || name.endsWith('Schema') || lateNames.has(name);
      },
    });
    return found;
  }

  /** The constant as a function that makes it once, and all its uses as calls. */
  function makeLate(program, declaration, isExported) {
    const [{ id, init }] = declaration.declarations;
    const NAME = program.scope.generateUidIdentifier(`make${id.name}`);
    for (const use of program.scope.getBinding(id.name).referencePaths) {
      // An export counts as a use of what it declares.
      if (!use.isIdentifier()) continue;
      if (use.parentPath.isObjectProperty()) use.parent.shorthand = false;
      use.replaceWith(t.callExpression(NAME, []));
    }
    const MADE = program.scope.generateUidIdentifier(id.name);
    const statements = late({ MADE, NAME, VALUE: init });
    return isExported
      ? [...statements, exported({ KEY: t.stringLiteral(id.name), NAME })]
      : statements;
  }

  return {
    visitor: {
      Program: {
        // By then, the types are gone, which name schemas too.
        exit(program) {
          program.scope.crawl();
          const lateNames = new Set();
          const body = program.get('body').flatMap((statement) => {
            const isExported = statement.isExportNamedDeclaration();
            const declaration = isExported ? statement.get('declaration') : statement;
            if (!declaration.isVariableDeclaration()) return statement.node;
            const [first, ...others] = declaration.get('declarations');
            const { id, init } = first.node;
            if (others.length > 0 || !t.isIdentifier(id) || !init) return statement.node;
            if (!isMadeOfSchemas(first.get('init'), lateNames)) return statement.node;
            lateNames.add(id.name);
            return makeLate(program, declaration.node, isExported);
          });
          program.node.body = body;
          program.scope.crawl();
        },
      },
    },
  };
};
