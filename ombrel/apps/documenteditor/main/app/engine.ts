// The editor's way to the document engine: nothing else on the page loads it.
import type { EngineClass } from '../../../common/main/lib/core/engine.ts';

export async function loadEngine(): Promise<EngineClass> {
  const [{ Kwe, publishNamespaces }] = await Promise.all([
    import('../../../../../pravik/common/base/namespaces.ts'),
    import('../../../../../pravik/common/index.ts'),
    import('../../../../../pravik/word/index.ts'),
  ]);
  publishNamespaces(window);
  return Kwe.kwe_docs_api;
}
