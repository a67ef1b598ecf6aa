/*
 * Checks that a typed password matches its own record, salted or short, and that another does not.
 */
import { expect, it } from 'vitest';
import { isPassword, recordOf, shortHash } from './passwordHash.ts';

it('knows passwords again by what files keep of them', async () => {
  const record = await recordOf('test');
  expect([await isPassword(record, 'test'), await isPassword(record, 'Test')]).toEqual([true, false]);
  expect(shortHash('test')).toBe('CBEB');
  // The record of an empty password is all nulls, so the short hash decides, in either case of
  // letters.
  const old = { ...(await recordOf('')), password: 'cbeb' };
  expect([await isPassword(old, 'test'), await isPassword(old, 'toast')]).toEqual([true, false]);
});
