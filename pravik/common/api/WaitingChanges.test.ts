import { expect, test } from 'vitest';
import { WaitingChanges } from './WaitingChanges.ts';

test('changes come in their order, at the latest when somebody goes on', () => {
  const done: string[] = [];
  const arrivals: (() => void)[] = [];
  const waiting = new WaitingChanges(() => done.push('late'));
  const add = (name: string): void =>
    waiting.add(
      () => {
        // As every edit does.
        waiting.run();
        done.push(name);
      },
      (onArrival) => arrivals.push(onArrival),
    );
  for (const name of ['one', 'two', 'three']) add(name);
  arrivals[1]!();
  expect(done).toEqual(['one', 'two']);
  waiting.run();
  expect(done).toEqual(['one', 'two', 'three']);
  arrivals[0]!();
  expect(done).toEqual(['one', 'two', 'three', 'late']);
});

test('what a change goes on with belongs to it', () => {
  const done: string[] = [];
  const waiting = new WaitingChanges(() => done.push('late'));
  const now = (onArrival: () => void): void => onArrival();
  const change = (): void => waiting.add(() => done.push('end'), now);
  waiting.add(change, now);
  expect(done).toEqual(['end']);
});

test('who goes elsewhere leaves behind what was meant for the place', () => {
  const done: string[] = [];
  const waiting = new WaitingChanges(() => undefined);
  const never = (): void => undefined;
  waiting.add(() => done.push('here'), never);
  waiting.add(() => done.push('anywhere'), never, 'held');
  waiting.leavePlace();
  expect(done).toEqual(['here']);
});
