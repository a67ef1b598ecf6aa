/*
 * Checks that sealed work and large bytes come back unchanged with the right password, and that a
 * wrong password or damage is noticed.
 */
import { expect, test } from 'vitest';
import { packBytes, unpackBytes } from '#pravik/common/history/coediting/plainMessages.ts';
import type { LeftWork } from './leftWork.ts';
import { Seal } from './Seal.ts';

test('work that is left opens with its password alone, and says nothing without it', async () => {
  const secret = new TextEncoder().encode('secret');
  // One array stands in two entries, so its second sealing comes from the seal's cache.
  const work: LeftWork = {
    member: 'a',
    words: 'secret',
    entries: [
      { number: 1, entry: { kind: 'changes', base: 3, releaseLocks: [], blobs: [secret, new Uint8Array()] } },
      { number: 2, entry: { kind: 'picture', name: 'a.png', blobs: [secret] } },
      { number: 3, entry: { kind: 'message', text: 'secret' } },
    ],
  };
  const text = JSON.stringify(packBytes((await Seal.of('right')).close(work)));
  expect([text.includes('secret'), text.includes(btoa('secret'))]).toEqual([false, false]);
  const kept = unpackBytes(JSON.parse(text)) as LeftWork;
  // Salt and proof stay as they were, so the right password still fits though the work no longer
  // opens.
  const damaged = { ...kept, words: `A${kept.words!.slice(1)}B` };
  const openWith = async (password: string): Promise<unknown> => {
    // Without the kept salt, the same password would give another key.
    const seal = await Seal.of(password, kept.salt);
    return [seal.open(kept), seal.open(damaged), seal.fits(damaged)];
  };
  expect(await openWith('right')).toEqual([work, null, true]);
  expect(await openWith('wrong')).toEqual([null, null, false]);
});

test('what is large opens however it was sealed, unless it is damaged', async () => {
  const seal = await Seal.of('right');
  const bytes = new TextEncoder().encode('secret');
  const again = await Seal.of('right', seal.lock.salt);
  // The first way uses the other cipher: openLarge fails with the browser's and falls back to
  // openBytes.
  const ways = [seal.closeBytes(bytes), await seal.closeLarge(bytes)];
  for (const sealed of ways) {
    expect(await again.openLarge(sealed)).toEqual(bytes);
    // One changed bit makes both attempts fail. It changes the array in place, so the intact one
    // is opened before.
    sealed[sealed.length - 1]! ^= 1;
    await expect(again.openLarge(sealed)).rejects.toThrow();
  }
});
