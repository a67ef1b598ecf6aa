import { expect, test } from 'vitest';
import { CPluginsManager } from './CPluginsManager.ts';
import type { PluginEditor } from './runs.ts';

/** Tools of two hosts, whose commands take turns; what they hear. */
function twoTools() {
  const heard: unknown[] = [];
  // Each script waits here until `step` resolves it, so a test decides when the queue moves on.
  const running: (() => void)[] = [];
  const api = {
    isViewMode: false,
    _editorNameById: () => 'word',
    getUsedBackgroundPlugins: () => [],
    // An answer is flattened to guid, type and values; a failed method thus gives undefined for
    // its result and then the error. Other events are ignored.
    sendEvent: (name: string, { guid, type, ...values }: Record<string, unknown>) =>
      name === 'kwe_onPluginConnectorMessage' && heard.push([guid, type, ...Object.values(values)]),
    runScript: (source: string) =>
      new Promise<{ value: string }>((resolve) => running.push(() => resolve({ value: `did ${source}` }))),
    pluginMethod_GetSelectedText() {
      throw new Error('nothing is selected');
    },
    pluginMethod_PasteText() {},
    openDocument() {
      heard.push('opened');
    },
  };
  const manager = new CPluginsManager(api as unknown as PluginEditor);
  const say = (guid: string, message: object): void =>
    manager.externalConnectorMessage({ guid, ...message }, `https://${guid}.example`);
  for (const guid of ['one', 'two']) say(guid, { type: 'register' });
  const step = async (): Promise<void> => {
    running.shift()?.();
    // The timer lets pending promise callbacks run first, so the answer has been sent when `step`
    // ends.
    await new Promise((resolve) => setTimeout(resolve));
  };
  return { heard, manager, say, step };
}

test('commands and methods run one after the other, and each gets its own answer', async () => {
  const { heard, say, step } = twoTools();
  say('one', { type: 'command', data: 'a' });
  say('two', { type: 'method', name: 'GetSelectedText' });
  say('two', { type: 'command', data: 'b' });
  say('one', { type: 'command', data: 'c' });
  // "a" holds the head of the queue, so even the method behind it, which would end at once, has to
  // wait.
  expect(heard).toEqual([]);
  // One step gives two answers: "a" ends, the method fails at once, and "b" starts.
  await step();
  expect(heard).toEqual([
    ['one', 'onCommandCallback', 'did a'],
    ['two', 'onMethodReturn', undefined, 'nothing is selected'],
  ]);
  // Its command still runs; there is nobody to answer.
  say('two', { type: 'unregister' });
  // The first step ends "b", the second "c".
  await step();
  await step();
  expect(heard.slice(2)).toEqual([['one', 'onCommandCallback', 'did c']]);
});

test('thousands of calls that wait behind a command all end', async () => {
  const { heard, say, step } = twoTools();
  say('one', { type: 'command', data: 'a' });
  // The queue starts at most fifty tasks in a turn and goes on by timer, so this takes about a
  // hundred turns; hence the polling below. The count is 5000 methods and one command.
  for (let count = 0; count < 5000; count++) say('two', { type: 'method', name: 'PasteText', args: [''] });
  await step();
  await expect.poll(() => heard.length, { timeout: 10_000 }).toBe(5001);
});

test('a tool gets what is offered, and nothing else', async () => {
  const { heard, manager, say, step } = twoTools();
  const ask = async (name: string, ...args: unknown[]): Promise<void> => {
    say('one', { type: 'method', name, args });
    await step();
  };
  await ask('../openDocument');
  await ask('constructor');
  await ask('PasteText', { not: 'a text' });
  // It would take the place of all macros that the document has.
  await ask('SetMacros', 'Api.GetDocument()');
  const refusals = [
    'no method ../openDocument',
    'no method constructor',
    "PasteText can't take",
    "SetMacros can't take",
  ];
  // The whole list is compared, so an "opened" or a fifth answer would fail the test.
  expect(heard).toEqual(
    refusals.map((refusal) => ['one', 'onMethodReturn', undefined, expect.stringContaining(refusal)]),
  );
  // Another page can't take its place.
  manager.externalConnectorMessage({ type: 'register', guid: 'one' }, 'https://two.example');
  // The address is still the first host's, as a registration from another origin is dropped.
  expect(manager.getPluginByGuid('one')?.baseUrl).toBe('https://one.example');
});
