import { dataAddressOf } from '../../../common/images/dataAddressOf.ts';
import type { Codec } from '../base/node.ts';

/** The picture of a fill: its bytes travel along, so that another document can have it. */
export const pictureId: Codec<string> = {
  write: (id, writer) => (writer && !id.startsWith('data:') && dataAddressOf(id)) || id,
  read(json, reader) {
    if (typeof json !== 'string') return undefined;
    return reader ? (reader.keepPicture(json) ?? undefined) : json;
  },
};
