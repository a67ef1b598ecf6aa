import type { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '#pravik/common/base/memory/FT_Stream2.ts';
import type { Framing } from '#pravik/common/base/memory/itemFraming.ts';
import type { PartType } from '#pravik/common/xml/package/partTypes.ts';
import type { XmlElement } from '../xml/XmlElement.ts';

// What the declarations of lists and records work with. Each kind of document adds what its own fields need.

/** Another part of the file that is being read. */
export interface SourcePart {
  readonly links: SourceLinks;
  readBytes(): Uint8Array | undefined;
  readRoot(): XmlElement | undefined;
}

/** A part as it came, with the kind of relationship by which it was found. */
export interface TakenPart {
  name: string;
  contentType: string;
  relation: string;
  bytes: Uint8Array;
}

/** A relationship to a part that is kept: the name of that, or the kind of an address elsewhere and the address. */
export interface KeptLink {
  readonly name: string;
  readonly relation: string;
}

/** What the relationships of the part that is being read lead to. */
export interface SourceLinks {
  /** The part has no relationships. */
  readonly isEmpty: boolean;
  /** The part at the end of a relationship. One that is only looked into is kept as if nobody had read it. */
  open(id: string, isLook?: boolean): SourcePart | undefined;
  /** The ids of all relationships of a kind, in their order. */
  idsOf(relation: string): readonly string[];
  /** The address or the part's name at the end of a relationship. */
  target(id: string, isLook?: boolean): string | undefined;
  /** The place of the slide at the end of a relationship, among all slides. */
  slide(id: string): number | undefined;
  /** The name under which the editor finds a picture. */
  picture(id: string): string | undefined;
  /** Keeps a part, with all that it needs, as it is, and gives its name; of an address elsewhere, its kind and itself. */
  keep(id: string): string | undefined;
  /** Gives a part to the record that is being written; nothing for an address elsewhere, and for a part that needs others. */
  take(id: string): TakenPart | undefined;
  /** Keeps what nobody has followed yet, but for the kinds that other records tell. */
  keepUnread(told?: ReadonlySet<string>): KeptLink[];
}

/** Makes relationships of the part that is being written, and gives their ids. */
export interface TargetLinks {
  /** The file is a workbook. */
  readonly isOfWorkbook: boolean;
  /** Adds another part. What it holds is made with its own relationships at hand. */
  add(type: PartType, make: (links: TargetLinks) => XmlElement | Uint8Array): string;
  link(address: string): string;
  /** The relationship to the slide that links know by a place; nothing where it is gone. */
  slide(place: number): string | undefined;
  /** The attribute with which a drawing names the picture: one within the file, or elsewhere. */
  picture(name: string): readonly [attribute: string, id: string];
  /** The drawing of lines that such a picture was made from, if it was. */
  drawing?(name: string): string | undefined;
  /** The relationships to a film or a sound: as files once named it, and as newer ones do where it lies in the package. */
  media(name: string, isVideo: boolean): { readonly link: string; readonly embedded?: string };
  /** Adds a workbook that is still as an editor has it; nothing where that cannot be. */
  workbook(binary: Uint8Array): string | undefined;
  /** Has a part ready that stood in a record, and gives the name under which it is kept. */
  offer(part: TakenPart): string;
  /** A relationship to what was kept under a name; nothing where it was lost. */
  kept(name: string): string | undefined;
  /** What was kept under a name, for somebody who only looks. */
  readKept(name: string): Uint8Array | undefined;
}

/** Something with an element on one side and the value of an item on the other. */
export interface Body {
  /** The form of its items. One that tells it gets an item with what it did not take. */
  readonly framing?: Framing;
  /** Whether all items are content, which readers show: what the element says besides would stand among it. */
  readonly isFlow?: boolean;
  encode(out: Encoder, from: XmlElement): void;
  decode(input: Decoder, length: number, into: XmlElement): void;
}

/** From a file into a binary. */
export interface Encoder {
  readonly memory: CMemory;
  part: SourceLinks;
  /** The text of shapes in text documents is that of documents. */
  readonly textBox?: Body;
  /** Equations are those of documents wherever they stand. */
  readonly equation?: Body;
  /** How an equation stands that has a line to itself. */
  readonly equationAlignment?: Body;
}

/** From a binary into a file. */
export interface Decoder {
  readonly stream: FT_Stream2;
  part: TargetLinks;
  /** Takes the prefixes of kept elements, where a part is begun before its content is known. */
  readonly prefixes?: Set<string>;
  readonly textBox?: Body;
  readonly equation?: Body;
  /** How an equation stands that has a line to itself. */
  readonly equationAlignment?: Body;
}

/** Reads another part with its own relationships. */
export function inPart<Links, Result>(state: { part: Links }, links: Links, action: () => Result): Result {
  const outer = state.part;
  state.part = links;
  try {
    return action();
  } finally {
    state.part = outer;
  }
}
