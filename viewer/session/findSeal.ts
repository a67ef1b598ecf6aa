import { askPassword } from '../passwords/passwordDialog.ts';
import type { OpenDocument } from '../state.ts';
import { Seal, type SealLock } from './Seal.ts';

export const damagedText =
  'What you did last in this document was kept on this device, but is damaged there and cannot be read any more.';

/** What was sealed, and for whom it is opened. */
interface Question extends SealLock {
  readonly doc: OpenDocument;
  /** What the person is asked where no known password opens it. */
  readonly text: string;
  readonly signal: AbortSignal;
}

/**
 * Makes the seal again with which work on this device was closed, if need be with another password that the person types. Null
 * where he does not give it.
 */
export async function findSeal(
  { doc, text, signal, ...lock }: Question,
  passwords: readonly string[],
  isRight = (seal: Seal): boolean => seal.fits(lock),
): Promise<{ readonly seal: Seal; readonly password: string } | null> {
  let found: Seal | null = null;
  const tryOne = async (password: string): Promise<boolean> => {
    const seal = await Seal.of(password, lock.salt);
    if (isRight(seal)) found = seal;
    return found !== null;
  };
  for (const password of passwords) if (await tryOne(password)) return { seal: found!, password };
  signal.throwIfAborted();
  const password = await askPassword({
    title: doc.name,
    text,
    action: 'Open',
    refusal: 'Not now',
    signal,
    check: async (typed) => ((await tryOne(typed)) ? null : 'The password is wrong.'),
  });
  return password === null ? null : { seal: found!, password };
}
