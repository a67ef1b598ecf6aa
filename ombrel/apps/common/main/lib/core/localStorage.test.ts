/*
 * Settings are checked in three places: the page's storage, a map that replaces it when it can't
 * be used, and the embedder. Each store gets a gateway of its own, so a command triggered on one
 * reaches no other.
 */
import { expect, test } from 'vitest';
import { EmbeddedSettingsStore } from './EmbeddedSettingsStore.ts';
import { GatewayChannel } from './Gateway.ts';
import { SettingsStore, writableStorage } from './localStorage.ts';

const hostMap = (keys: object): object => ({ type: 'localstorage', keys });

test('settings live in the browser, or in a map that the embedder replaces', () => {
  const kept = new Map([['a', '2']]);
  const browser = {
    getItem: (name: string) => kept.get(name) ?? null,
    setItem: (name: string, value: string) => {
      // Only this name fails, so the trial write of writableStorage passes and the error comes up
      // later, in setItem, which swallows it.
      if (name === 'full') throw new Error('quota');
      kept.set(name, value);
    },
    removeItem: (name: string) => void kept.delete(name),
  };
  expect(writableStorage({ localStorage: browser })).toBe(browser);
  const store = new SettingsStore(browser, new GatewayChannel());
  store.setItem('full', 1);
  expect([store.getItemAsInt('a'), store.getBool('a'), store.itemExists('full')]).toEqual([2, true, false]);

  const blocked = {
    // Reading the property throws already, which writableStorage turns into null.
    get localStorage(): never {
      throw new Error('denied');
    },
  };
  const gateway = new GatewayChannel();
  const memory = new SettingsStore(writableStorage(blocked), gateway);
  expect(memory.getBool('x', true)).toBe(true);
  memory.setBool('x', false);
  // The stored '0' is not null, so the default of true doesn't apply.
  expect([memory.getBool('x', true), memory.getItem('x')]).toEqual([false, '0']);
  gateway.trigger('internalcommand', hostMap({ a: 1 }));
  // The command replaces the whole map: x is gone, and the number 1 has become text.
  expect([memory.getItem('a'), memory.getItem('x')]).toEqual(['1', null]);
});

test('an embedded viewer gives its settings to the embedder', () => {
  const gateway = new GatewayChannel();
  const sent: unknown[] = [];
  gateway.internalMessage = (type, data) => void sent.push([type, data]);
  const store = new EmbeddedSettingsStore(null, gateway);
  store.setKeysFilter('de-');
  store.setItem('k', 'v');
  expect(sent).toEqual([]);
  store.setItem('k', 'w', true);
  store.sync();
  store.save();
  // The value 'v' was never sent; 'w' goes out at once through the third argument, and again with
  // save.
  expect(sent).toEqual([
    ['localstorage', { cmd: 'set', keys: { k: 'w' } }],
    ['localstorage', { cmd: 'get', keys: 'de-' }],
    ['localstorage', { cmd: 'set', keys: { k: 'w' } }],
  ]);
});
