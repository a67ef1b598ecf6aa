// The way to the engine of PDF files.
import { Kwe, publishNamespaces } from '#pravik/common/base/namespaces.ts';
import type { kwe_pdf_api } from '#pravik/pdf/api/kwe_pdf_api.ts';
import { engineLoader } from '../../../common/main/lib/core/engine.ts';

export const loadEngine = engineLoader(async (): Promise<typeof kwe_pdf_api> => {
  // All four have to be loaded before the namespaces are published and kwe_pdf_api is read from
  // Kwe; if one import fails, the whole load rejects.
  await Promise.all([
    import('#pravik/common/index.ts'),
    import('#pravik/word/index.ts'),
    import('#pravik/slide/index.ts'),
    import('#pravik/pdf/index.ts'),
  ]);
  publishNamespaces(window);
  return Kwe.kwe_pdf_api;
});
