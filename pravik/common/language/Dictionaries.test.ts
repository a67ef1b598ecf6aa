/*
 * Checks that Dictionaries keeps what it has opened when a document ends, as long as that is at
 * most two dictionaries. A stubbed Worker notes each address it is told to open and answers at
 * once, so the length of that list shows what was fetched anew.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Dictionaries } from './Dictionaries.ts';
import type { LanguageQuestion } from './languageWorker.ts';

afterEach(() => void vi.unstubAllGlobals());

test('dictionaries stay for the next document, unless there are too many', async () => {
  const read: string[] = [];
  vi.stubGlobal(
    'Worker',
    class extends EventTarget {
      postMessage({ id, call }: LanguageQuestion): void {
        if (call.type === 'open') read.push(call.address);
        queueMicrotask(() => this.dispatchEvent(new MessageEvent('message', { data: { id, answer: [] } })));
      }
      terminate(): void {}
    },
  );
  const list = ['de', 'en', 'fr'].map((language) => ({ language, alsoFor: [], file: `${language}.zip` }));
  vi.stubGlobal('fetch', async () => Response.json(list));
  const dictionaries = new Dictionaries('https://example.org/office/');
  const use = async (...languages: string[]): Promise<number> => {
    read.length = 0;
    for (const language of languages) expect(await dictionaries.open(language)).toBe(language);
    dictionaries.endDocument();
    return read.length;
  };
  expect(await use('de', 'en')).toBe(2);
  expect(read[0]).toBe('https://example.org/office/languages/de.zip');
  expect(await use('en', 'de')).toBe(0);
  // The third dictionary exceeds the limit, so endDocument drops all three, not just the oldest.
  // That is why German has to be read again next.
  expect(await use('fr')).toBe(1);
  expect(await use('de')).toBe(1);
});
