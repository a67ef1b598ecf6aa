/*
 * Runs short scripts in the interpreter against three small wrapper classes, and checks the values
 * that cross both ways, refusals, errors with their lines, limits and output. The method tables
 * are filled while the module loads; the interpreter is loaded once before the tests, and all runs
 * share it. The helper `run` gives each script a fresh TestApi, so a name that one script sets
 * doesn't reach the next.
 */
import { beforeAll, expect, test } from 'vitest';
import { list, number, oneOf, text, wrapped } from '../builder/arguments.ts';
import { addWrapperMethods, methodFor, Wrapper } from '../builder/wrapper.ts';
import { interpret, loadInterpreter, ScriptError, type ScriptLimits } from './Interpreter.ts';
import { ScriptOutput } from './ScriptOutput.ts';

class TestItem extends Wrapper {
  constructor(public name: string) {
    super();
  }
}
/**
 * Adds nothing here, so that GetName on it has to come down from the base, while Shout and the
 * class type 'word' are its own.
 */
class TestWord extends TestItem {}
class TestApi extends Wrapper {
  /**
   * Held in a field, so that two calls of GetItems give the same objects; a script can then
   * compare its twins of them by ===.
   */
  readonly items = [new TestItem('a'), new TestWord('b')];
}
const item = methodFor<TestItem>();
const api = methodFor<TestApi>();
addWrapperMethods('TestItem', TestItem, 'item', {
  GetName: item([], ({ name }) => name),
  SetName: item(
    [text()],
    (self, name) => {
      self.name = name;
      return self;
    },
    { refused: false },
  ),
});
addWrapperMethods('TestWord', TestWord, 'word', {
  Shout: item([number(2)], ({ name }, count) => name.toUpperCase().repeat(count)),
});
addWrapperMethods('TestApi', TestApi, 'api', {
  GetItems: api([], ({ items }) => items),
  Sum: api([list()], (_self, values) => (values as number[]).reduce((sum, value) => sum + value, 0)),
  NameOf: api([wrapped([TestItem])], (_self, one) => one.name),
  Pick: api([oneOf({ one: 1, two: 2 })], (_self, value) => value),
  Each: api([list()], (_self, values) =>
    values.map((call) => (call as (value: unknown) => unknown)(new TestItem('new'))),
  ),
  Fail: api([], () => {
    throw new Error('it broke');
  }),
});

let module: Awaited<ReturnType<typeof loadInterpreter>>;
beforeAll(async () => {
  module = await loadInterpreter();
});
const run = (source: string, limits?: ScriptLimits): unknown => interpret(module, source, new TestApi(), limits);

// Undefined crosses as a mark: plain JSON would make it null, and 1 + null + 2 would be 3, not
// NaN. Refused arguments give false for SetName, which names that answer in its table, and null
// for Pick and NameOf. A wrapper in a script's result arrives as undefined.
test.each([
  ['1 + 1', 2],
  ['Api.GetItems().map((one) => one.GetName())', ['a', 'b']],
  [
    'const [a, b] = Api.GetItems(); [a === Api.GetItems()[0], b instanceof TestItem, a instanceof TestWord]',
    [true, true, false],
  ],
  ['Api.GetItems()[1].GetClassType() + Api.GetItems()[1].Shout()', 'wordBB'],
  ['Api.GetItems()[0].SetName("x").GetName()', 'x'],
  ['[Api.GetItems()[0].SetName(5), Api.Pick("two"), Api.Pick("toString"), Api.Sum([1, 2])]', [false, 2, null, 3]],
  ['Api.Sum([1, undefined, 2])', Number.NaN],
  ['Api.NameOf(Api.GetItems()[1]) + Api.NameOf({ name: "no" })', 'bnull'],
  ['Api.Each([(one) => one.GetName(), () => NaN])', ['new', Number.NaN]],
  ['try { Api.Fail() } catch (error) { error.message }', 'it broke'],
  ['undefined', undefined],
  ['Api.GetItems()[0].SetName("x")', undefined],
  ['({ name: "a", items: Api.GetItems() })', { name: 'a', items: [undefined, undefined] }],
  ['const one = Api.GetItems()[0]; (async () => { await null; return one.SetName("late").GetName(); })()', 'late'],
])('a script has the document by its wrappers: %s', (source, value) => {
  expect(run(source)).toEqual(value);
});

// Both calls run twice, yet each message comes once. Shout goes on with its default of 2; SetName
// has none for its text, so it is refused.
test('its author hears which arguments are not of their kind, once each', () => {
  const lines: string[] = [];
  const source = 'for (const _ of [1, 2]) { Api.GetItems()[1].Shout("x", null); Api.GetItems()[0].SetName() }';
  interpret(module, source, new TestApi(), {}, (line) => lines.push(line));
  expect(lines).toEqual([
    'Shout: argument 1 needs to be number, not "x"; it counts as left out',
    'SetName: argument 1 needs to be string, not undefined; nothing is done',
  ]);
});

// A twin has methods but not the fields of the page's object. The class of Api gets no global
// name, so TestApi alone fails.
test('it has nothing else', () => {
  const names = ['window', 'document', 'fetch', 'self', 'process', 'require', 'importScripts', 'setTimeout'];
  expect(run(`[${names.map((name) => `typeof ${name}`)}]`)).toEqual(names.map(() => 'undefined'));
  expect(() => run('Api.GetItems()[0].constructor("return this")()')).toThrow(ScriptError);
  expect(run('typeof Api.GetItems()[0].name + typeof Api.items')).toBe('undefinedundefined');
  expect(() => run('TestItem.prototype.GetName.call({})')).toThrow('no method');
  expect(() => run('TestApi')).toThrow(ScriptError);
});

// Lines count from 1. A thrown text is no Error and has no line to give, hence null.
test.each([
  ['a line that fails', '1;\n2;\nnull.x', /null/, 3],
  ['a text that is no script', 'let = = 1', /./, 1],
  ['a thrown text', 'throw "stop"', /stop/, null],
  ['a function that goes on later', '(async () => {\n await null;\n null.x })()', /null/, 3],
  ['no such method', '\n1 + Api.GetItems().Foo()', /^Foo is not a function$/, 2],
])('an error says what and where: %s', (_what, source, message, line) => {
  let error: unknown;
  try {
    run(source);
  } catch (thrown) {
    error = thrown;
  }
  expect(error).toBeInstanceOf(ScriptError);
  expect((error as ScriptError).message).toMatch(message);
  expect((error as ScriptError).line).toBe(line);
});

test.each([
  ['time', 'while (true) {}'],
  ['memory', 'const all = []; while (true) all.push(new Array(100).fill(all.length))'],
  ['stack', '(function deeper() { deeper() })()'],
])('a script without end ends for want of %s, and the next one runs', (_what, source) => {
  expect(() => run(source, { time: 300, memory: 20_000_000 })).toThrow(ScriptError);
  expect(run('"next"')).toBe('next');
});

test('what a script tells takes no more memory than it may', () => {
  const { output, tell } = new ScriptOutput();
  const source = 'console.log("first"); for (let i = 0; i < 90; i++) console.log("x".repeat(50_000)); "end"';
  expect(interpret(module, source, new TestApi(), undefined, tell)).toBe('end');
  // 'first' costs 5 + 16 = 21 of the 1,000,000 characters, and 19 lines of 50,016 leave 49,675.
  // The twentieth goes below zero and becomes the closing notice, which makes 1 + 19 + 1 = 21
  // lines; later ones are dropped.
  expect([output[0], output.length, output.at(-1)]).toEqual(['first', 21, expect.stringContaining('left out')]);
});
