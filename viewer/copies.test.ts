/*
 * Runs the copying code against a map in place of the device's store, first without and then with
 * a password.
 */
import { expect, test, vi } from 'vitest';

const kept = new Map<string, unknown>();
const documents = {
  put: (copy: { id: string; data: string }) => void kept.set(copy.id, copy.data),
  delete: (id: string) => void kept.delete(id),
};
vi.mock('./deviceStore.ts', () => ({
  // With null, the look for a kept copy at import finds nothing.
  withStores: async () => null,
  changeStores: async (change: (store: typeof documents) => unknown) => change(documents),
}));
const open: { doc: object | null } = { doc: null };
vi.mock('./state.ts', async () => {
  vi.stubGlobal('window', {});
  vi.stubGlobal('location', { href: 'https://example.org/viewer/index.html' });
  return { ...(await vi.importActual('./state.ts')), open };
});

test('what is copied in a document with a password can be pasted, and does not lie on the device', async () => {
  // Imported only here, as the mock of the state reads `open`, which must exist by then.
  const { findCopy, keepCopy } = await import('./copies.ts');
  open.doc = {};
  keepCopy('open');
  expect([...kept.values()]).toEqual(['open']);
  open.doc = { password: 'secret', keptPassword: 'secret' };
  // Found in memory, while the earlier copy's entry is deleted.
  expect(findCopy(keepCopy('secret'))).toBe('secret');
  expect([...kept.values()]).toEqual([]);
});
