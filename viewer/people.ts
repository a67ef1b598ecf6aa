import { emit } from './host.ts';
import { open } from './state.ts';

// Whoever writes a comment can name people in it. Only the host knows whom, and how they hear of it.

export function askForPeople(question: unknown): void {
  const { c: kind, search, from, count } = (question ?? {}) as Record<string, unknown>;
  // Pictures of people come with their session.
  if (kind === 'mention') emit('requestPeople', { search, from, count });
}

export function tellOfMention(notice: unknown): void {
  const { emails, message, actionId: comment } = (notice ?? {}) as Record<string, unknown>;
  emit('mention', { emails, message, comment });
}

/** Takes the host's answer: people with a name and an address. */
export function setPeople(people: unknown): void {
  const isPerson = (one: { name?: unknown; email?: unknown } | null): boolean =>
    typeof one?.email === 'string' && typeof (one.name ?? '') === 'string';
  if (!Array.isArray(people) || !people.every(isPerson))
    throw new Error('setPeople needs people with a name and an email');
  open.editor?.editor.setUsers({ c: 'mention', users: people });
}
