import { GetMimeType, type PartType, Types } from '#pravik/common/xml/package/partTypes.ts';
import type { TargetLinks } from '../binary/state.ts';

/** The file of another program that a document holds behind a picture of it. */
export interface EmbeddedObject {
  /** The name of its program, as far as it is known. */
  readonly program: string | undefined;
  readonly bytes: Uint8Array;
  /** The ending of its name, where it is a file that can stand alone. */
  readonly ending?: string;
  /** Where the file lies that it shows, which is not its own. */
  readonly link?: { readonly address: string; readonly isAutomatic: boolean };
}

const partOf = (ending: string): PartType => ({
  filename: `/xl/embeddings/Object[N].${ending}`,
  contentType: GetMimeType(ending),
  relationType: Types.package.relationType,
});

/** Adds the part of an object, and gives its relationship. */
export const addObject = (links: TargetLinks, { bytes, ending }: EmbeddedObject): string =>
  links.add(ending ? partOf(ending) : Types.oleObject, () => bytes);
