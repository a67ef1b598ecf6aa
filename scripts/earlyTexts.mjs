// Finds texts of the interface that are read while the modules of a page load. Their language comes later, so that these
// would stay English for good. What is imported on demand may read them at once.
import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { parseAst } from 'vite';

const isFunction = ({ type }) => /^(Function|ArrowFunction)/.test(type);
const isType = (node) => node.importKind === 'type' || node.exportKind === 'type';
/** Functions given to these run at once. */
const immediate = /^(map|flatMap|forEach|filter|reduce|from)$/;

/** The modules that come with a page, from those that its HTML names on. */
function modulesOfPages(apps, trees) {
  const found = new Set();
  const follow = (file) => {
    if (found.has(file) || !trees.has(file)) return;
    found.add(file);
    for (const step of trees.get(file).body) {
      const isWanted = step.source && !isType(step) && !(step.specifiers?.length && step.specifiers.every(isType));
      if (isWanted) follow(resolve(dirname(file), step.source.value));
    }
  };
  for (const page of readdirSync(apps, { recursive: true }).filter((name) => name.endsWith('.html')))
    for (const [, source] of readFileSync(join(apps, page), 'utf8').matchAll(/<script type="module" src="([^"]+)"/g))
      follow(resolve(dirname(join(apps, page)), source));
  return found;
}

/** The names by which each module knows `texts(…)`, its own and those of others. */
function namesOfTexts(trees) {
  const own = new Map();
  const exported = new Set();
  for (const [file, { body }] of trees) {
    const names = new Set();
    for (const step of body) {
      const { declarations = [] } = step.declaration ?? step;
      for (const { id, init } of declarations)
        if (init?.type === 'CallExpression' && init.callee.name === 'texts') {
          names.add(id.name);
          if (step.declaration) exported.add(`${file} ${id.name}`);
        }
    }
    own.set(file, names);
  }
  for (const [file, { body }] of trees)
    for (const { type, source, specifiers } of body)
      for (const { imported, local } of type === 'ImportDeclaration' ? specifiers : [])
        if (exported.has(`${resolve(dirname(file), source.value)} ${imported?.name}`)) own.get(file).add(local.name);
  return own;
}

/** What runs as soon as the module is there. */
function* readAtOnce(node, names) {
  if (Array.isArray(node)) for (const part of node) yield* readAtOnce(part, names);
  if (!node?.type || isFunction(node)) return;
  if (node.type === 'PropertyDefinition' && !node.static) return;
  if (node.type === 'MemberExpression' && names.has(node.object.name)) yield node;
  if (node.type === 'CallExpression') {
    const isRun = immediate.test(node.callee.property?.name);
    for (const part of [node.callee, ...(isRun ? node.arguments : [])])
      if (isFunction(part)) yield* readAtOnce(part.body, names);
  }
  for (const part of Object.values(node)) if (typeof part === 'object') yield* readAtOnce(part, names);
}

/** A line for each place, as "file:line text". */
export function findEarlyTexts(apps) {
  const files = readdirSync(apps, { recursive: true }).filter((name) => /(?<!\.test|\.d)\.ts$/.test(name));
  const sources = new Map(files.map((name) => [join(apps, name), readFileSync(join(apps, name), 'utf8')]));
  const trees = new Map(Array.from(sources, ([file, source]) => [file, parseAst(source, { lang: 'ts' })]));
  const names = namesOfTexts(trees);
  return [...modulesOfPages(apps, trees)].flatMap((file) => {
    const source = sources.get(file);
    return Array.from(readAtOnce(trees.get(file).body, names.get(file)), ({ start, end }) => {
      const line = source.slice(0, start).split('\n').length;
      return `${file.slice(apps.length + 1)}:${line} ${source.slice(start, end)}`;
    });
  });
}
