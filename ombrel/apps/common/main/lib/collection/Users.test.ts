/*
 * Checks how the user counts narrow from connections to distinct people.
 */
import { expect, test } from 'vitest';
import { Users } from './Users.ts';

test('people are counted by their connections, and by themselves', () => {
  const users = new Users([
    { id: '1', idOriginal: 'ann', online: true },
    { id: '2', idOriginal: 'ann', online: true },
    { id: '3', idOriginal: 'bob', online: true, view: true },
    { id: '4', idOriginal: 'cyd', online: true, hidden: true },
    { id: '5', idOriginal: 'dee' },
  ]);
  // Four are online; without the viewer bob three edit; without the hidden cyd two are left. By
  // person, that is ann and cyd, then ann alone.
  expect([
    users.getOnlineCount(),
    users.getEditingCount(),
    users.getVisibleEditingCount(),
    users.getEditingOriginalCount(),
    users.getVisibleEditingOriginalCount(),
  ]).toEqual([4, 3, 2, 2, 1]);
  expect([users.findOriginalUser('ann')?.id, users.findUser('2')?.get('idOriginal')]).toEqual(['1', 'ann']);
});
