// The editor's way to its engine: nothing else on the page loads it.
import { Kwe, publishNamespaces } from '#pravik/common/base/namespaces.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { engineLoader } from '../../../common/main/lib/core/engine.ts';

/** The engine's API object as the editor uses it. */
export type TextEditorApi = kwe_docs_api;

export const loadEngine = engineLoader(async (): Promise<typeof kwe_docs_api> => {
  await Promise.all([import('#pravik/common/index.ts'), import('#pravik/word/index.ts')]);
  publishNamespaces(window);
  return Kwe.kwe_docs_api;
});
