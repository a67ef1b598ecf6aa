/*
 * Follows SpellCheckApi through the loss of its worker and back. The stubbed Worker calls every
 * word wrong until isLost is set, and then answers each message with an error event. Stubbed
 * window events let the test say when the connection returns.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { SpellRequest } from '../../word/paragraph/spelling/CParagraphSpellChecker.ts';
import type { LanguageQuestion } from './languageWorker.ts';
import { SpellCheckApi } from './SpellCheckApi.ts';

afterEach(() => void vi.unstubAllGlobals());

const german = 1031;

test('who loses the dictionary while he writes is told, and gets it back with the connection', async () => {
  let isLost = false;
  vi.stubGlobal(
    'Worker',
    class extends EventTarget {
      postMessage({ id, call }: LanguageQuestion): void {
        const answer = call.type === 'open' ? [] : call.words.map(() => false);
        const event = isLost
          ? Object.assign(new Event('error'), { message: 'out of memory' })
          : new MessageEvent('message', { data: { id, answer } });
        queueMicrotask(() => this.dispatchEvent(event));
      }
      terminate(): void {}
    },
  );
  vi.stubGlobal('location', { href: 'https://example.org/ombrel/' });
  vi.stubGlobal('fetch', async () => Response.json([{ language: 'de', alsoFor: [], file: 'de.zip' }]));
  const page = new EventTarget();
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page));
  const listener = { onDictionary: vi.fn(), onDictionaryFailed: vi.fn(), onSpelled: vi.fn(), onSuggested: vi.fn() };
  const api = new SpellCheckApi(listener);
  const check = async (word: string): Promise<unknown> => {
    // Calls from the previous check would satisfy the wait below at once.
    listener.onSpelled.mockClear();
    api.spellCheck({ type: 'spell', usrWords: [word], usrLang: [german] } as unknown as SpellRequest);
    await vi.waitFor(() => expect(listener.onSpelled).toHaveBeenCalled());
    return listener.onSpelled.mock.calls[0]![1];
  };
  api.checkDictionary(german);
  await vi.waitFor(() => expect(listener.onDictionary).toHaveBeenCalledOnce());
  expect(await check('falsh')).toEqual([false]);
  isLost = true;
  // This has to be a new word: the answer for "falsh" is remembered and would come back without
  // the worker. A word of which nothing could be learned counts as right.
  expect(await check('auch falsh')).toEqual([true]);
  expect([listener.onDictionaryFailed.mock.calls.length, api.checkDictionary(german)]).toEqual([1, false]);
  isLost = false;
  page.dispatchEvent(new Event('online'));
  await vi.waitFor(() => expect(listener.onDictionary).toHaveBeenCalledTimes(2));
  // Reopening starts with an empty set of answers, so the same word goes to the worker again and
  // is now found wrong.
  expect(await check('auch falsh')).toEqual([false]);
});
