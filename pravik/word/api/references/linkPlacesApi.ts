import { methodsOf } from '../../../common/base/methods.ts';
import type { LinkPlace } from '../../document/commands/documentLinkPlaces.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';

/** Where links can lead. */
export const linkPlacesApi = methodsOf<kwe_docs_api>()({
  /** The places of the document itself, in the order in which people look for them. */
  kwe_getLinkPlaces(): readonly LinkPlace[] {
    return this.logicDocument?.getLinkPlaces() ?? [];
  },

  /** Asks the page around the editor for a file; the answer is its path, or nothing when none was chosen. */
  kwe_getFilePath(answer: (path?: string) => void): void {
    this.sendEvent('kwe_onFilePathRequested', answer);
  },
});
