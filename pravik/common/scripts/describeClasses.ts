import { typeOfWords, units } from '../builder/arguments.ts';
import { type Method, type WrapperDescription, wrapperClasses } from '../builder/wrapper.ts';
import { shapePresets, textWarpPresets } from '../shapes/geometry/presetData.ts';

// What script authors see of the classes that they work with: declarations for their editors, from the same tables that
// the scripts run on.

const parameters = /^\(?([^=]*?)\)?\s*=>/s;
const plainName = /^_?([a-z]\w*)$/i;

type Classes = ReadonlyMap<string, WrapperDescription>;

/** Without the classes that this kind of document doesn't have. */
const knownType = (type: string, classes: Classes): string =>
  type
    .split(' | ')
    .filter((one) => !one.startsWith('Api') || classes.has(one.replace('[]', '')))
    .join(' | ') || 'never';

/** What a method answers, where that is known: by the names of the class and of the method. */
export type AnswerOf = (className: string, method: string) => string | undefined;

/** Sentences about methods, by their names; those of one class that do something else begin with its name. */
export type Descriptions = Readonly<Record<string, string | undefined>>;

/** What the editor's own code calls is nothing for scripts. */
const ownName = /^(?:_|private_|kwe_)/;

const nameOfClass = /^Api(\w+)$/;

/** A lone wrapper is called after its class. */
function plainLabel(index: number, types: readonly string[]): string {
  const type = types[index]!;
  const [, rest] = nameOfClass.exec(type) ?? [];
  if (rest && types.indexOf(type) === types.lastIndexOf(type)) return rest[0]!.toLowerCase() + rest.slice(1);
  return types.length === 1 ? 'value' : `value${index + 1}`;
}

/** The arguments by the names that the method's own code has for them. */
function describeArguments({ args, call }: Method<never, unknown>, classes: Classes): string {
  const [, source = ''] = parameters.exec(String(call)) ?? [];
  const names = source.replaceAll(/\{[^}]*\}|\[[^\]]*\]/g, '?').split(/\s*,\s*/);
  const types = args.map((one) => one.type);
  const lastNeeded = args.findLastIndex(({ isOptional }) => !isOptional);
  return args
    .map(({ type, label }, index) => {
      const own = plainName.exec(names[index + 1]?.trim() ?? '')?.[1];
      const name = label ?? own ?? plainLabel(index, types);
      return `${name}${index > lastNeeded ? '?' : ''}: ${knownType(type, classes)}`;
    })
    .join(', ');
}

/** The methods that an heir has in a way of its own. */
function ownWays({ base, methods }: WrapperDescription, classes: Classes): string[] {
  const inherited = new Set<string>();
  for (let one = classes.get(base ?? ''); one; one = classes.get(one.base ?? ''))
    for (const name of Object.keys(one.methods)) inherited.add(name);
  return Object.keys(methods).filter((name) => inherited.has(name));
}

/** What a method answers, also to arguments that it refuses. */
function describeAnswer({ args, failure }: Method<never, unknown>, answer: string, classes: Classes): string {
  const isKnown = (answer.match(/\bApi\w*/g) ?? []).every((name) => classes.has(name));
  if (answer === 'any' || !isKnown) return 'any';
  const isNothing = failure === null && args.some(({ isOptional }) => !isOptional);
  return isNothing && !answer.split(' | ').includes('null') ? `${answer} | null` : answer;
}

function describeClass(
  description: WrapperDescription,
  classes: Classes,
  answerOf: AnswerOf,
  descriptions: Descriptions,
): string {
  const { name, base, classType, methods } = description;
  const changed = ownWays(description, classes).map((one) => `'${one}'`);
  const parent = changed.length ? `Omit<${base}, ${changed.join(' | ')}>` : base;
  const offered = Object.entries(methods).filter(([method]) => !ownName.test(method));
  const lines = offered.map(([method, row]) => {
    const own = row as Method<never, unknown>;
    const answer = describeAnswer(own, answerOf(name, method) ?? 'any', classes);
    const said = descriptions[`${name}.${method}`] ?? descriptions[method];
    return `${said ? `  /** ${said} */\n` : ''}  ${method}(${describeArguments(own, classes)}): ${answer};`;
  });
  return [
    `/** Its class type is ${JSON.stringify(classType)}. */`,
    `interface ${name}${parent ? ` extends ${parent}` : ''} {`,
    ...(base ? [] : ['  GetClassType(): string;']),
    ...lines,
    '}',
  ].join('\n');
}

/** The declarations of all classes that are there, and of the global objects of scripts. */
export function describeClasses(answerOf: AnswerOf, descriptions: Descriptions): string {
  const all = wrapperClasses();
  const classes = new Map(all.map((one) => [one.name, one]));
  const globals = all
    .filter(({ name }) => name !== 'Api')
    .map(({ name }) => `declare const ${name}: abstract new () => ${name};`);
  const types = [
    ...Object.entries(units).map(([name, meaning]) => `/** ${meaning} */\ntype ${name} = number;`),
    `type ShapePreset = ${typeOfWords([...Object.keys(shapePresets), 'textRect', 'textRectVertical'])} | \`\${string}WithArrow\` | \`\${string}WithTwoArrows\`;`,
    `type TextWarp = ${typeOfWords(['textNoShape', ...Object.keys(textWarpPresets)])};`,
  ];
  return `${[...types, ...all.map((one) => describeClass(one, classes, answerOf, descriptions)), 'declare const Api: Api;', ...globals].join('\n')}\n`;
}
