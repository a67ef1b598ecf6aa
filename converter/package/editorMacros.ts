import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { SourceLinks } from '../binary/state.ts';

/** The text of the editor's macros, which has a part of its own beside the document's. */
export function readMacros(links: SourceLinks): Uint8Array | undefined {
  const [id] = links.idsOf(Types.editorMacros.relationType);
  return id === undefined ? undefined : links.open(id)?.readBytes();
}
