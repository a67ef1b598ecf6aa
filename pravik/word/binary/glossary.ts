/*
 * Reads single building blocks out of the bytes of a glossary and puts changed ones back.
 * StoredGlossary first notes where each named part lies and what the glossary's styles are called;
 * read then turns one part into a document part and remembers how it would be written at that
 * moment. On saving, write compares each used part with that memory, copies everything else byte
 * for byte, and hands back the old bytes if nothing differs. The functions at the end choose the
 * parts: for the file, for another document, or for taking them in from one.
 */
import {
  c_oSerParType,
  c_oSerGlossary as G,
  c_oSerTableTypes as Table,
} from '../../common/base/codes/binary/documentBinary.ts';
import {
  c_oKweDefaultPlaceholderName,
  c_oKweDocPartBehavior,
  c_oKweDocPartType,
} from '../../common/base/codes/binary/documentControls.ts';
import { c_oSer_st, c_oSer_sts } from '../../common/base/codes/binary/documentProperties.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { isSameBytes } from '../../common/base/memory/isSameBytes.ts';
import { closeItem, items } from '../../common/base/memory/itemFraming.ts';
import type { CDocument } from '../document/CDocument.ts';
import { CDocPart } from '../glossary/CDocPart.ts';
import { CDocPartCategory, type CDocPartPr } from '../glossary/CDocPartPr.ts';
import type { CGlossaryDocument, StoredParts } from '../glossary/CGlossaryDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CStyle } from '../styles/CStyle.ts';
import { DocReadResult } from './DocReadResult.ts';
import { DocSaveParams } from './DocSaveParams.ts';
import { DocumentTableWriter } from './DocumentTableWriter.ts';
import { DocumentTableReader } from './documentTable.ts';
import { type ItemField, ItemList, text } from './ItemList.ts';
import { writeStyleTable } from './styleTable.ts';

// The glossary of a file stays as it came. A building block is read when somebody asks for it, and written when it has
// changed.

const types: Readonly<Record<string, number>> = {
  autoExp: c_oKweDocPartType.AutoExp,
  bbPlcHdr: c_oKweDocPartType.BBPlcHolder,
  formFld: c_oKweDocPartType.FormFld,
  none: c_oKweDocPartType.None,
  normal: c_oKweDocPartType.Normal,
  speller: c_oKweDocPartType.Speller,
  toolbar: c_oKweDocPartType.Toolbar,
};
/**
 * The single flags from which a combined Behavior is taken apart on writing.
 */
const behaviors = Object.values(c_oKweDocPartBehavior);

const category = { text: G.CategoryName, number: G.CategoryGallery };
/**
 * Two items feed one object, so neither can be treated as a plain property of the part.
 */
const categoryField: ItemField<CDocPartPr> = {
  items: [category.text, category.number],
  read({ stream }, into, item, length) {
    // Whichever of the two items comes first creates the category; the other one must not replace
    // it.
    into.Category ??= new CDocPartCategory();
    if (item === category.text) into.Category.Name = stream.GetString2LE(length);
    else into.Category.Gallery = stream.GetUChar();
  },
  // With a category both items are written, without one neither.
  write({ memory }, framing, { Category }) {
    if (!Category) return;
    framing.text(memory, category.text, Category.Name);
    framing.byte(memory, category.number, Category.Gallery);
  },
};

/** The last type that is known stands. */
const typesField: ItemField<CDocPartPr> = {
  items: [G.Types],
  read({ stream }, into, _item, length) {
    items.read(stream, length, (item, size) => {
      // Names missing from the table give undefined and leave Types as it was. A known one is
      // assigned, not added, so it replaces the one before it.
      const type = item === G.Type ? types[stream.GetString2LE(size)] : undefined;
      if (type !== undefined) into.Types = type;
    });
  },
  write({ memory }, framing, { Types }) {
    if (!Types) return;
    const list = framing.open(memory, G.Types);
    // Types is tested bit by bit here, so a value with several bits set yields several names, in
    // the order of the table.
    for (const [name, type] of Object.entries(types)) if (Types & type) items.text(memory, G.Type, name);
    closeItem(memory, list);
  },
};

const behaviorsField: ItemField<CDocPartPr> = {
  items: [G.Behaviors],
  // Unlike the types, behaviors add up: each byte is merged into what is already set.
  read({ stream }, into, _item, length) {
    items.read(stream, length, (item) => {
      if (item === G.Behavior) into.Behavior |= stream.GetUChar();
    });
  },
  write({ memory }, framing, { Behavior }) {
    if (!Behavior) return;
    const list = framing.open(memory, G.Behaviors);
    // Takes the combined value apart again, one item for each flag, which is the form that reading
    // merges.
    for (const one of behaviors) if (Behavior & one) items.byte(memory, G.Behavior, one);
    closeItem(memory, list);
  },
};

const partItems = new ItemList<CDocPartPr>(items, [
  text<CDocPartPr>(G.Name, 'Name'),
  text<CDocPartPr>(G.Style, 'Style'),
  categoryField,
  typesField,
  behaviorsField,
  text<CDocPartPr>(G.Description, 'Description'),
  text<CDocPartPr>(G.Guid, 'GUID'),
]);

/**
 * A stretch of the glossary's bytes: the content of an item without its code and length. The start
 * counts from the beginning of the whole data, not from the list around it, so spans of any depth
 * can be used directly.
 */
interface Span {
  readonly start: number;
  readonly length: number;
}

/** Walks through the items of a list. */
function eachSpan(data: Uint8Array, { start, length }: Span, take: (item: number, span: Span) => void): void {
  // A stream of its own for each walk, so a callback may start another walk over the same data
  // without moving this one.
  const stream = new FT_Stream2(data, data.length);
  stream.Seek2(start);
  // At the time of the call the stream stands at the beginning of the content, which makes cur the
  // start of the span. The callback gets no stream; stepping over the content is left to
  // items.read.
  items.read(stream, length, (item, size) => take(item, { start: stream.cur, length: size }));
}

/**
 * Looks at one level only and walks it to the end, so of several items with the same code the last
 * one counts. Null means that there is none.
 */
function findSpan(data: Uint8Array, within: Span, wanted: number): Span | null {
  let found: Span | null = null;
  eachSpan(data, within, (item, span) => {
    if (item === wanted) found = span;
  });
  return found;
}

/**
 * Undefined stands for a missing item; the callers that need a name treat an empty one the same
 * way.
 */
function textIn(data: Uint8Array, within: Span, wanted: number): string | undefined {
  const span = findSpan(data, within, wanted);
  if (!span) return undefined;
  const stream = new FT_Stream2(data, data.length);
  stream.Seek2(span.start);
  return stream.GetString2LE(span.length);
}

/** What a part was when it came, as it would be written. */
const asRead = new WeakMap<CDocPart, Uint8Array>();

/**
 * Keeps the bytes as they are and only an index of them in memory. The data must not change while
 * this object lives, since all spans point into it.
 */
export class StoredGlossary implements StoredParts {
  /**
   * Where the content of each part lies, by the name of the part.
   */
  private readonly parts = new Map<string, Span>();
  /** Names of styles by their ids in the glossary, which has styles of its own. */
  private readonly styleNames = new Map<string, string>();

  /**
   * Builds both indexes without creating any document objects. Each step down may find nothing,
   * and then the index concerned stays empty, so a glossary with styles but without parts is fine.
   */
  constructor(private readonly data: Uint8Array) {
    const whole = { start: 0, length: data.length };
    const text = findSpan(data, whole, Table.Document);
    const list = text && findSpan(data, text, c_oSerParType.DocParts);
    if (list)
      eachSpan(data, list, (_item, span) => {
        const settings = findSpan(data, span, G.DocPartPr);
        const name = settings && textIn(data, settings, G.Name);
        // A part without a name cannot be asked for, yet write still copies it, because that goes
        // by the list and not by this index. If a name occurs twice, the later part is the one
        // found.
        if (name) this.parts.set(name, span);
      });
    const sheet = findSpan(data, whole, Table.Style);
    const styles = sheet && findSpan(data, sheet, c_oSer_st.Styles);
    if (styles)
      eachSpan(data, styles, (_item, span) => {
        const name = textIn(data, span, c_oSer_sts.Name);
        // A style without an id gets its name without white space instead: "Heading 1" is then
        // known as "Heading1".
        if (name) this.styleNames.set(textIn(data, span, c_oSer_sts.Id) ?? name.replace(/\s/g, ''), name);
      });
  }

  get names(): Iterable<string> {
    return this.parts.keys();
  }

  /**
   * Builds a new part on each call, so two calls for one name give two separate objects. An
   * unknown name gives null.
   */
  read(name: string, into: CGlossaryDocument): CDocPart | null {
    const span = this.parts.get(name);
    if (!span) return null;
    const { LogicDocument: document } = into;
    const result = new DocReadResult(document);
    // The text of the part names styles by the ids of the glossary, which may mean something else
    // in the document. They are therefore matched by name; a style the document lacks is left out
    // of the map.
    for (const [id, styleName] of this.styleNames) {
      const style = document.Styles!.Get(document.Styles!.GetStyleIdByName(styleName));
      if (style) result.styles.set(id, style);
    }
    const stream = new FT_Stream2(this.data, this.data.length);
    const input = { stream, result };
    const part = new CDocPart(into);
    stream.Seek2(span.start);
    items.read(stream, span.length, (item, length) => {
      if (item === G.DocPartPr) partItems.read(input, length, part.Pr);
      else if (item === G.DocPartBody) {
        const blocks = new DocumentTableReader(input).readBlocks(length, part);
        if (blocks.length) part.TakeContent(blocks);
      }
    });
    // Comes after the blocks have been read and before the snapshot, so that the snapshot shows
    // the finished part.
    result.resolveNumbers();
    // Compared later with bytes from the same writer, not with those of the file: the same content
    // may be encoded differently there, and an untouched part would look changed.
    asRead.set(part, writePart(part, this.paramsFor(document)));
    return part;
  }

  /** Text in the glossary names styles as the glossary does. */
  private paramsFor(document: CDocument): DocSaveParams {
    // Used for the snapshot as well as for saving, so that a difference between the two comes from
    // the part and not from how styles are named.
    const params = DocSaveParams.ofFile(document);
    // The index turned round, from names to ids. If two ids share a name, the later one is used.
    const ids = new Map([...this.styleNames].map(([id, name]) => [name, id]));
    // Goes from the id in the document to the name and from there to the id in the glossary. A
    // style that the glossary does not have comes out as an empty text.
    params.fileStyleId = (id) => ids.get(document.Styles!.GetName(id) ?? '') ?? '';
    return params;
  }

  /** The glossary with the parts that are another now, or new. */
  write(document: CDocument, used: readonly CDocPart[]): Uint8Array {
    const params = this.paramsFor(document);
    const changed = new Map<string, Uint8Array>();
    for (const part of used) {
      const bytes = writePart(part, params);
      if (!isSameBytes(bytes, asRead.get(part))) changed.set(part.GetDocPartName(), bytes);
    }
    // Nothing has changed, so the caller gets the very same array and not a copy.
    if (changed.size === 0) return this.data;
    const { data } = this;
    const memory = new CMemory();
    // Rebuilds just the path down to the list of parts; tables and items beside it are copied.
    // Where the document table or the list is missing, it is created on the way.
    rewrite(memory, data, { start: 0, length: data.length }, Table.Document, (text) =>
      rewrite(memory, data, text, c_oSerParType.DocParts, (list) => {
        // Old versions are recognised by where they begin, which is unique within the data. A new
        // part has no span and gives undefined, which matches no start.
        const replaced = new Set([...changed.keys()].map((name) => this.parts.get(name)?.start));
        if (list)
          eachSpan(data, list, (item, { start, length }) => {
            if (!replaced.has(start)) items.bytes(memory, item, data.subarray(start, start + length));
          });
        // Changed parts go behind those that were kept: if B of A, B, C has changed, the list
        // becomes A, C, B.
        for (const bytes of changed.values()) items.bytes(memory, G.DocPart, bytes);
      }),
    );
    return memory.GetDataUint8();
  }
}

/** Copies a list but for one item, whose content is written anew; where there was none, it comes last. */
function rewrite(
  memory: CMemory,
  data: Uint8Array,
  list: Span | null,
  wanted: number,
  write: (old: Span | null) => void,
): void {
  let isWritten = false;
  // Opens the wanted item, lets the caller fill it and closes it, which settles its length. The
  // caller gets the old content, or null if there was none.
  const writeWanted = (old: Span | null): void => {
    const opened = items.open(memory, wanted);
    write(old);
    closeItem(memory, opened);
    isWritten = true;
  };
  if (list)
    eachSpan(data, list, (item, span) => {
      if (item === wanted) writeWanted(span);
      else items.bytes(memory, item, data.subarray(span.start, span.start + span.length));
    });
  // Also covers a list that did not exist at all: the walk is skipped and the wanted item becomes
  // its only one.
  if (!isWritten) writeWanted(null);
}

/**
 * Gives settings and body without the frame of the part itself; that is added when the bytes go
 * into the list. Snapshot and saving both come through here, which makes their results comparable.
 */
function writePart(part: CDocPart, params: DocSaveParams): Uint8Array {
  const memory = new CMemory();
  const out = { memory, params };
  const settings = items.open(memory, G.DocPartPr);
  partItems.write(out, part.Pr);
  closeItem(memory, settings);
  const body = items.open(memory, G.DocPartBody);
  new DocumentTableWriter(out).writeBlocks(part);
  closeItem(memory, body);
  return memory.GetDataUint8();
}

/** The styles of the document, or some of them: a new glossary starts with them. */
function emptyGlossary(document: CDocument, some?: readonly CStyle[]): Uint8Array {
  // Holds a style table and nothing else. StoredGlossary finds no parts in it but does learn the
  // style names, and write adds the document table behind the styles.
  const memory = new CMemory();
  const styles = items.open(memory, Table.Style);
  writeStyleTable({ memory, params: DocSaveParams.ofFile(document) }, document.Styles!, some);
  closeItem(memory, styles);
  return memory.GetDataUint8();
}

/** The glossary as it belongs into the file, for the controls that have been written; null where there is none. */
export function writeGlossary(document: CDocument, placeholders: ReadonlySet<string>): Uint8Array | null {
  const { GlossaryDocument: glossary } = document;
  const own = document.keptTables.get(Table.Glossary) ?? null;
  // The default placeholders are looked up by name even if the glossary has not loaded them yet;
  // other names count only if they are already in DocParts.
  const isShared = (name: string): boolean => (Object.values(c_oKweDefaultPlaceholderName) as string[]).includes(name);
  // Whatever nobody has asked for is what the file says.
  const used = [...placeholders].flatMap(
    (name) => glossary.DocParts.get(name) ?? (isShared(name) ? (glossary.GetDocPartByName(name) ?? []) : []),
  );
  // With no part in use the stored glossary is passed on as it is, or null if the document came
  // without one.
  if (used.length === 0) return own;
  return new StoredGlossary(own ?? emptyGlossary(document)).write(document, used);
}

/** The texts that controls have for themselves, for another document; null where there are none. */
export function writePlaceholders(document: CDocument, names: ReadonlySet<string>): Uint8Array | null {
  const { GlossaryDocument: glossary, Styles: styles } = document;
  // Names without a part drop out, and so do the default placeholders.
  const own = [...names]
    .flatMap((name) => glossary.GetDocPartByName(name) ?? [])
    .filter((part) => !glossary.IsDefaultDocPart(part));
  if (own.length === 0 || !styles) return null;
  // Ids of the styles that the paragraphs and runs of these parts name; a set, since many of them
  // share a style.
  const used = new Set<string>();
  for (const part of own) {
    for (const { Pr } of part.GetAllParagraphs({ All: true }) as Paragraph[]) if (Pr.PStyle) used.add(Pr.PStyle);
    part.CheckRunContent(({ Pr }) => {
      if (Pr.RStyle) used.add(Pr.RStyle);
      return false;
    });
  }
  // The new glossary carries the styles chosen for these parts instead of all styles of the
  // document, so that the reader can match them by name.
  return new StoredGlossary(emptyGlossary(document, styles.GetStylesForWrite(used))).write(document, own);
}

/** Takes texts of controls of another document into this one, where the copies of the controls find them. */
export function takePlaceholders({ GlossaryDocument: glossary }: CDocument, data: Uint8Array): void {
  const stored = new StoredGlossary(data);
  // A name that this document already has is passed over, so its own text wins over the one
  // brought along.
  for (const name of stored.names) if (!glossary.GetDocPartByName(name)) stored.read(name, glossary)?.Copy();
}
