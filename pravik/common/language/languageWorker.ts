// Knows the words of languages, beside the page: a dictionary takes time to read, and suggestions take time to find.
import { lifeSign } from '../base/signOfLife.ts';
import { Speller } from './Speller.ts';

/**
 * "open" must have been answered before the other two are sent for a language, as they fail
 * without its speller. "suggest" takes exactly one word, since its answer is one flat list.
 */
export type LanguageCall =
  | { readonly type: 'open'; readonly language: string; readonly address: string }
  | { readonly type: 'spell'; readonly language: string; readonly words: readonly string[] }
  | { readonly type: 'suggest'; readonly language: string; readonly words: readonly [string] };

/**
 * The id comes back with the answer: while one call waits for its download, later ones are
 * handled, so answers may overtake each other.
 */
export interface LanguageQuestion {
  readonly id: number;
  readonly call: LanguageCall;
}

/** Without an answer, something has failed. */
export interface LanguageAnswer {
  readonly id: number;
  readonly answer?: readonly boolean[] | readonly string[];
  readonly error?: string;
}

const spellers = new Map<string, Speller>();

async function open(language: string, address: string): Promise<void> {
  const response = await fetch(address);
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  // The entry is set last, so a failed download or a damaged archive leaves an earlier speller in
  // place.
  spellers.set(language, await Speller.open(language, new Uint8Array(await response.arrayBuffer())));
}

async function answerTo(call: LanguageCall): Promise<readonly boolean[] | readonly string[]> {
  if (call.type === 'open') {
    await open(call.language, call.address);
    return [];
  }
  const speller = spellers.get(call.language);
  if (!speller) throw new Error(`There is no dictionary of ${call.language}.`);
  return call.type === 'spell' ? call.words.map((word) => speller.isRight(word)) : speller.suggest(call.words[0]);
}

self.addEventListener('message', async ({ data }: MessageEvent<LanguageQuestion>) => {
  const { id, call } = data;
  let message: LanguageAnswer;
  try {
    message = { id, answer: await answerTo(call) };
  } catch (error) {
    // Errors travel as text, so a failed call is answered too.
    message = { id, error: String(error) };
  }
  self.postMessage(message);
});
// Sent once the listener is in place.
self.postMessage(lifeSign);
