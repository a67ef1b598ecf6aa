/*
 * Plays four states of what another member holds, one after another on the same shownComments, so
 * that each is compared with the one before.
 */
import { expect, test } from 'vitest';
import { setCollaborativeEditing } from '../../../common/base/globals.ts';
import { commentsApi, ShownComments } from './commentsApi.ts';

test('a comment is marked for as long as somebody else is at work on it', () => {
  const shownComments = new ShownComments();
  shownComments.known = new Set(['first', 'second']);
  const told: unknown[][] = [];
  const api = { ...commentsApi, shownComments, sendEvent: (...event: unknown[]) => told.push(event) };
  for (const held of [['first', 'a paragraph'], ['first', 'second'], ['second'], []]) {
    setCollaborativeEditing({ heldByOthers: () => new Map([['Anna', held]]) } as never);
    api.tellHeldComments.call(api as never);
    // An empty entry closes each round. "a paragraph" yields no event, as it is not among the
    // known comments.
    told.push([]);
  }
  setCollaborativeEditing(null);
  expect(told).toEqual([
    ['kwe_onLockComment', 'first', 'Anna'],
    [],
    ['kwe_onLockComment', 'second', 'Anna'],
    [],
    ['kwe_onUnLockComment', 'first'],
    [],
    ['kwe_onUnLockComment', 'second'],
    [],
  ]);
});
