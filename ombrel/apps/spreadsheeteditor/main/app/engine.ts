// The spreadsheet editor's way to its engine.
import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';

/** The engine's API object as the editor uses it. */
export type Api = kwe_spreadsheet_api;

export async function loadEngine(): Promise<typeof kwe_spreadsheet_api> {
  const [{ Kwe, publishNamespaces }] = await Promise.all([
    import('#pravik/common/base/namespaces.ts'),
    import('#pravik/common/index.ts'),
    import('#pravik/word/index.ts'),
    import('#pravik/cell/index.ts'),
    import('#pravik/cell/api/index.ts'),
  ]);
  publishNamespaces(window);
  return Kwe.kwe_spreadsheet_api;
}
