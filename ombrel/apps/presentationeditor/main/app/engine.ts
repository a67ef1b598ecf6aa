// The presentation editor's way to its engine.
import { Kwe, publishNamespaces } from '#pravik/common/base/namespaces.ts';
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import { engineLoader } from '../../../common/main/lib/core/engine.ts';

export const loadEngine = engineLoader(async (): Promise<typeof kwe_slides_api> => {
  await Promise.all([
    import('#pravik/common/index.ts'),
    import('#pravik/word/index.ts'),
    import('#pravik/slide/index.ts'),
  ]);
  // All three imports must have settled first, since Kwe is read after them; if one fails, the
  // promise rejects and nothing is published on window.
  publishNamespaces(window);
  return Kwe.kwe_slides_api;
});
