import { GetMimeType, type PartType, Types } from '#pravik/common/xml/package/partTypes.ts';
import type { TargetLinks } from '../binary/state.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';

/** The file of another program that a document holds behind a picture of it. */
export interface EmbeddedObject {
  /** The name of its program, as far as it is known. */
  readonly program: string | undefined;
  readonly bytes: Uint8Array;
  /** The ending of its name, where it is a file that can stand alone. */
  readonly ending?: string;
  /** Where the file lies that it shows, which is not its own. */
  readonly link?: { readonly address: string; readonly isAutomatic: boolean };
  /** People press it, tick it or choose from it: what its sheet says of that. */
  readonly control?: { readonly name: string | undefined } & ControlCells;
}

/** The cell that has the value of a control, and those from which people choose. */
export interface ControlCells {
  readonly linkedCell: string | undefined;
  readonly listFillRange: string | undefined;
}

const partOf = (ending: string): PartType => ({
  filename: `/xl/embeddings/Object[N].${ending}`,
  contentType: GetMimeType(ending),
  relationType: Types.package.relationType,
});

/** The first numbers of a class have their last digits first. */
const digitOrder = [3, 2, 1, 0, 5, 4, 7, 6, 8, 9, 10, 11, 12, 13, 14, 15];

/** The data of a control begin with the class that its program has for it. */
function controlPart(links: TargetLinks, bytes: Uint8Array): XmlElement {
  const digits = digitOrder.map((place) => (bytes[place] ?? 0).toString(16).padStart(2, '0')).join('');
  const classid = `{${digits.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-').toUpperCase()}}`;
  const data = links.add(Types.controlData, () => bytes);
  return xml('ax:ocx', { 'ax:classid': classid, 'ax:persistence': 'persistStreamInit', 'r:id': data });
}

/** Adds the part of an object, and gives its relationship. */
export const addObject = (links: TargetLinks, { bytes, ending, control }: EmbeddedObject): string =>
  control
    ? links.add(Types.control, (own) => controlPart(own, bytes))
    : links.add(ending ? partOf(ending) : Types.oleObject, () => bytes);
