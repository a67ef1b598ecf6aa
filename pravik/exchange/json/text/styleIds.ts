import type { Codec } from '../base/node.ts';

// Styles travel beside the content, under the ids that they have in their document; a reader makes styles of its own.

/** The style of text or of a paragraph. */
export const textStyleId: Codec<string> = {
  write: (id, writer) => (writer ? writer.AddWordStyleForWrite(id) : id),
  read: (json, reader) => (typeof json === 'string' ? reader?.RestoredStylesMap.get(json)?.GetId() : undefined),
};

/** That of a table. */
export const tableStyleId: Codec<string> = {
  ...textStyleId,
  write: (id, writer) => (writer ? writer.AddTableStyleForWrite(id) : id),
};
