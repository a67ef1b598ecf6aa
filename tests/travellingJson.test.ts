/*
 * Checks that content a builder script creates from JSON reaches the other person in a shared
 * session complete. Two people open the same file, the first runs a script that appends the
 * document's own JSON to it, a Session passes the changes on, and both binaries have to be equal.
 * The engine keeps its state in modules, so join imports them anew for each person.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import type { Wrapper } from '#pravik/common/builder/wrapper.ts';
import type { Person } from './coediting/coEditingPerson.ts';
import { Session } from './coediting/coEditingSession.ts';
import { documentFile, presentationFile } from './lossless/fixtures.ts';

// What a script takes in as text, others get whole.

// Files say when they were written.
vi.useFakeTimers({ now: 1e12, toFake: ['Date'] });
vi.setConfig({ testTimeout: 120_000 });
// The spy is a function, and one returned from beforeAll would be run as its cleanup; void
// prevents that.
beforeAll(() => void vi.spyOn(console, 'error'));

/** Each person has an engine of their own. */
async function join(name: string, isSlides: boolean): Promise<{ person: Person; run(script: string): unknown }> {
  vi.resetModules();
  await import('#pravik/common/index.ts');
  await import('#pravik/word/index.ts');
  const { setEditor } = await import('#pravik/common/base/globals.ts');
  const { interpret, loadInterpreter } = await import('#pravik/common/scripts/Interpreter.ts');
  const module = await loadInterpreter();
  const member = await (isSlides ? import('./coediting/coEditingSlides.ts') : import('./coediting/coEditingMember.ts'));
  await member.useFontPack();
  const person =
    'SlideMember' in member
      ? new member.SlideMember(name, presentationFile())
      : new member.Member(name, documentFile());
  const builder = isSlides ? '#pravik/slide/builder/index.ts' : '#pravik/word/builder/index.ts';
  const { makeApi } = (await import(builder)) as { makeApi(): Wrapper };
  const { document } = person;
  const run = (script: string): unknown => {
    const WordControl = { m_oLogicDocument: document };
    const sharing = {};
    // Set before each run, as the script's Api works on the document of the current editor.
    setEditor({ logicDocument: document, WordControl, sharing, sendEvent() {}, addBuilderEndAction() {} } as never);
    let value: unknown;
    document.runAction(0, () => {
      value = interpret(module, script, makeApi());
      document.Recalculate();
    });
    return value;
  };
  return { person, run };
}

const takeText = `const document = Api.GetDocument();
  for (const one of Api.FromJSON(document.ToJSON(true, true, true, true, true, true))) document.Push(one);`;
const takeSlides = `const deck = Api.GetPresentation();
  for (const one of Api.FromJSON(deck.SlidesToJSON(0, undefined, true, true, true, true))) deck.AddSlide(one);`;

test.each([
  ['text', false, takeText],
  ['slides', true, takeSlides],
])('%s', async (_what, isSlides, script) => {
  // The array awaits one join before it starts the next, so the module resets do not mix.
  const [{ person: a, run }, { person: b }] = [await join('a', isSlides), await join('b', isSlides)];
  const before = a.binary.length;
  run(script);
  new Session().settle([a, b]);
  // Without growth, two unchanged files would be equal as well.
  expect(a.binary.length).toBeGreaterThan(before);
  expect(a.binary === b.binary).toBe(true);
  expect(console.error).not.toHaveBeenCalled();
});
