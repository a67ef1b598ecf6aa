/*
 * Checks that a session whose sharing fails still settles: the function that the first argument
 * resolves to throws, and the document must nevertheless get an answer.
 */
import { expect, test, vi } from 'vitest';
import { Sharing } from './Sharing.ts';

test('who can’t share the document only reads it, and is not left waiting', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const send = vi.fn();
  const fail = (): never => {
    throw new Error('no');
  };
  const places = { own: () => null, show() {}, goTo() {}, goOnAt() {} };
  const sharing = new Sharing(
    async () => fail,
    async () => places,
    () => null,
    () => undefined,
    send,
  );
  await sharing.told;
  // One message and one logged error are expected, no repeats.
  expect(send.mock.calls).toEqual([['kwe_onSharingLate', true]]);
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
});
