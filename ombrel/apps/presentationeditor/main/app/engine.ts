// The presentation editor's way to its engine.
import type { EngineClass } from '../../../common/main/lib/core/engine.ts';

/** Loads the engine's modules; the answer is null while they have no API object. */
export async function loadEngine(): Promise<EngineClass | null> {
  const [{ Kwe, publishNamespaces }] = await Promise.all([
    import('../../../../../pravik/common/base/namespaces.ts'),
    import('../../../../../pravik/common/index.ts'),
  ]);
  publishNamespaces(window);
  return (Kwe as { kwe_slides_api?: EngineClass }).kwe_slides_api ?? null;
}
