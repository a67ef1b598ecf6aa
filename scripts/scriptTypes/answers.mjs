// What the methods of scripts answer, from the types of the tables that they stand in: prints an object with the folders of
// the engines, the names of classes as scripts know them, and those of their methods.
import { readdirSync } from 'node:fs';
import { resolve } from 'node:path';
import { API } from 'typescript/sync';

const root = resolve(import.meta.dirname, '../..');
const engines = ['common', 'word', 'slide', 'pdf'];
const plainTypes = new Set(['string', 'number', 'boolean', 'null', 'undefined', 'readonly', 'Record']);

const api = new API({ cwd: root });
const { checker, program } = api
  .createSnapshot({ openProjects: [resolve(root, 'tsconfig.json')] })
  .getProjects()
  .at(0);

const calls = engines.flatMap((engine) => {
  const folder = resolve(root, 'pravik', engine, 'builder');
  const files = readdirSync(folder).filter((name) => name.endsWith('.ts') && !name.endsWith('.test.ts'));
  return files.flatMap((name) =>
    program.getSourceFile(resolve(folder, name)).statements.flatMap(({ expression: call }) => {
      if (call?.expression?.text !== 'addWrapperMethods') return [];
      const [known, own, , methods] = call.arguments;
      return [{ engine, known: known.text, own: own.text, methods }];
    }),
  );
});
const classes = new Map(calls.map(({ known, own }) => [own, known]));

/** A type as script authors can write it; "any" where something of the engine shows. */
function describe(type) {
  if (type.isUnionType()) {
    const parts = new Set(type.getTypes().map(describe));
    if (parts.has('any')) return 'any';
    const isFlag = parts.delete('true') | parts.delete('false');
    const isEmpty = parts.delete('null');
    return [...(isFlag ? ['boolean'] : []), ...parts, ...(isEmpty ? ['null'] : [])].join(' | ');
  }
  if (checker.isArrayType(type)) {
    const item = describe(checker.getTypeArguments(type)[0]);
    return item.includes(' ') ? `(${item})[]` : `${item}[]`;
  }
  const shown = checker.typeToString(type, undefined, 1);
  if (shown === 'true' || shown === 'false') return shown;
  const names = shown.replaceAll(/"[^"]*"|\w+\??:/g, '').match(/[A-Za-z_]\w*/g) ?? [];
  if (!names.every((name) => plainTypes.has(name) || classes.has(name))) return 'any';
  return shown.replaceAll(/\w+/g, (name) => classes.get(name) ?? name);
}

const answers = {};
for (const { engine, known, methods } of calls) {
  const own = ((answers[engine] ??= {})[known] ??= {});
  for (const method of checker.getPropertiesOfType(checker.getTypeAtLocation(methods))) {
    const answer = checker.getTypeArguments(checker.getTypeOfSymbol(method))[1];
    if (answer) own[method.name] = describe(answer).replace(/^(true|false)$/, 'boolean');
  }
}
api.close();
process.stdout.write(JSON.stringify(answers));
