/*
 * Converts the formatting of text between binary items and `CTextPr`. Each field pairs item codes
 * with a reader and a writer, and `formatting` gathers them for `textItems`, which uses the same
 * list once more for the formatting before a change. Languages and shape looks may hold more in
 * the file than the model can say, so their readers put the raw bytes aside with `keepItem`. Their
 * writers decode those bytes again and return them while they still agree with the model;
 * otherwise they write the item anew.
 */
import { c_oSerRevision } from '../../common/base/codes/binary/documentBinary.ts';
import { c_oSerProp_rPrType as T, UnderlineKind } from '../../common/base/codes/binary/documentProperties.ts';
import { highlight_None } from '../../common/base/codes/textFormatting.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { closeItem, properties } from '../../common/base/memory/itemFraming.ts';
import { KweFormat } from '../../common/base/namespaces.ts';
import { keepItem, keptOf } from '../../common/base/records/keptItems.ts';
import type { CUniFill } from '../../common/format/fills/CUniFill.ts';
import { CreateUniFillByUniColor } from '../../common/format/fills/createFill.ts';
import { CGradFill, CSolidFill } from '../../common/format/fills/fillKinds.ts';
import type { CLn } from '../../common/format/lines/CLn.ts';
import { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { CDocumentShd } from '../../common/formatting/CDocumentShd.ts';
import type { CLang } from '../../common/formatting/text/CLang.ts';
import type { CRFonts } from '../../common/formatting/text/CRFonts.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { type FontReference, fontNamed } from '../../common/formatting/text/FontReference.ts';
import { g_oLcidIdToNameMap, g_oLcidNameToIdMap } from '../../common/numbers/cultureTable.ts';
import { borderItems, colorOf, ownColor, shadingItems } from './colorItems.ts';
import {
  byte,
  converted,
  flag,
  halfPoints,
  halfPointsAsMm,
  type ItemField,
  ItemList,
  inner,
  inside,
  text,
  twips,
} from './ItemList.ts';
import { formattingBefore } from './reviewItems.ts';

const font = converted<FontReference>({
  wire: 'text',
  read: (name: string) => fontNamed(name),
  write: ({ Name }) => Name,
});

/** A font beside a place in the theme: programs without the theme show that one. */
const themeFont = (item: number, name: 'Ascii' | 'HAnsi'): ItemField<CRFonts> => {
  // Reading stays that of a plain font, since the spread takes over everything but `write`.
  const plain = font<CRFonts>(item, name);
  return {
    ...plain,
    write(out, framing, from) {
      const { themeOwner, hasNewFonts } = out.params;
      // The theme is asked only if the output wants new fonts and a font is set beside the place.
      // If there is no theme, or it has no font for that place, the plain writer takes over.
      const place = hasNewFonts && from[name] ? from[`${name}Theme`] : undefined;
      const shown = place && themeOwner?.Get_Theme()?.themeElements.fontScheme.checkFont(place);
      if (shown) framing.text(out.memory, item, shown);
      else plain.write(out, framing, from);
    },
  };
};

/** Files name languages by their tags. One without a number here goes back while nobody chooses another. */
const language = (item: number, name: 'Val' | 'EastAsia' | 'Bidi'): ItemField<CLang> => ({
  items: [item],
  read({ stream }, into, _item, length) {
    // Copied before the string is read, because the copy starts at `stream.cur`.
    const bytes = stream.data.slice(stream.cur, stream.cur + length);
    const tag = stream.GetString2LE(length);
    const id = g_oLcidNameToIdMap[tag];
    if (id !== undefined) into[name] = id;
    // A tag is kept if it has no number, or if its number leads back to another tag. Were 7 the
    // number of both "aa" and "bb", with "aa" as its name, "bb" would be kept and "aa" would not.
    if (id === undefined || g_oLcidIdToNameMap[id] !== tag) keepItem(into, item, bytes);
  },
  write({ memory }, framing, from) {
    const { [name]: id } = from;
    const kept = keptOf(from).find((one) => one.item === item)?.bytes;
    // The kept tag counts only while it gives the number that is set now. For an unknown tag both
    // sides are undefined until somebody sets a language; then the new one wins.
    if (kept && g_oLcidNameToIdMap[new FT_Stream2(kept).GetString2LE(kept.length)] === id) {
      framing.bytes(memory, item, kept);
      return;
    }
    const tag = id === undefined ? undefined : g_oLcidIdToNameMap[id];
    // A language without a number, or a number without a tag, writes no item.
    if (tag) framing.text(memory, item, tag);
  },
});

/**
 * Style ids in the file differ from those in the model, so each direction has its own translation.
 */
const styleName = converted<string>({
  wire: 'text',
  read: (id: string, { result }) => result.styleId(id),
  write: (id, { params }) => params.fileStyleId(id),
});

export { styleName };

const underline: ItemField<CTextPr> = {
  items: [T.Underline],
  read({ stream }, into) {
    const kind = stream.GetUChar();
    into.Underline = kind !== UnderlineKind.none;
    // A single underline is stored as true without a kind, and `write` fills in `single` again.
    // Only kinds with a higher code are remembered by name.
    into.UnderlineKind = kind > UnderlineKind.single ? kind : undefined;
  },
  write({ memory }, framing, { Underline, UnderlineKind: kind }) {
    // Unset and off are different: unset writes nothing, while false writes `none`.
    if (Underline === undefined || Underline === null) return;
    framing.byte(memory, T.Underline, Underline ? (kind ?? UnderlineKind.single) : UnderlineKind.none);
  },
};

/** What `ReadShapeProperty` reads. */
const line = 0;
const fill = 1;

type ShapeLook = CTextPr['TextOutline'] | CTextPr['TextFill'];

/**
 * Keyed by the array itself, not by its content, so bytes that are kept are parsed once and the
 * result goes when they go.
 */
const looks = new WeakMap<Uint8Array, ShapeLook>();
/** The fill or the line that an item of the file tells of. */
function lookIn(bytes: Uint8Array, kind: number): ShapeLook {
  // Asks with `has`, because undefined is a stored answer too: that of an item without a look.
  if (looks.has(bytes)) return looks.get(bytes);
  // Drawings frame their records with a kind and the length.
  const record = new Uint8Array(bytes.length + 5);
  // The kind in byte 0 stays zero, the length fills bytes 1 to 4 with the lowest first, and the
  // content starts at 5. For 300 bytes the record has 305, and its length reads 2C 01 00 00.
  new DataView(record.buffer).setUint32(1, bytes.length, true);
  record.set(bytes, 5);
  const look = KweFormat.pptx_content_loader.ReadShapeProperty(new FT_Stream2(record), kind) as ShapeLook | null;
  looks.set(bytes, look ?? undefined);
  return look ?? undefined;
}

/**
 * The look called `name` must be set; `write` below returns early when it is not.
 */
const isSameLook = ({ TextFill, TextOutline }: CTextPr, name: 'TextOutline' | 'TextFill', other: ShapeLook): boolean =>
  name === 'TextFill' ? TextFill!.IsIdentical(other as CUniFill) : TextOutline!.IsIdentical(other as CLn);

/** Letters can have a fill and a line as shapes do. What the file says of them goes back while nobody chooses another. */
const shapeLook = (item: number, name: 'TextOutline' | 'TextFill', kind: number): ItemField<CTextPr> => ({
  items: [item],
  read({ stream }, into, _item, length) {
    const bytes = stream.data.slice(stream.cur, stream.cur + length);
    // Kept each time, not only when something is lost, so that an unchanged look returns byte for
    // byte.
    keepItem(into, item, bytes);
    Object.assign(into, { [name]: lookIn(bytes, kind) });
  },
  write({ memory }, framing, from) {
    const look = from[name];
    // A look that was removed writes nothing, even if its bytes are still kept.
    if (!look) return;
    const kept = keptOf(from).find((one) => one.item === item)?.bytes;
    if (kept && isSameLook(from, name, lookIn(kept, kind))) {
      framing.bytes(memory, item, kept);
      return;
    }
    // The size is known only after the writer has run, so the item is opened here and closed
    // behind it.
    const mark = framing.open(memory, item);
    KweFormat.pptx_content_writer.WritePPTXObject(memory, (writer) => {
      if (name === 'TextFill') writer.WriteUniFill(from.TextFill);
      else writer.WriteLn(from.TextOutline);
    });
    closeItem(memory, mark);
  },
});

/** Many programs know no letters that look like shapes and show the plain colour: it is that of their line or their fill. */
function plainFill(from: CTextPr): CTextPr['Unifill'] {
  const { Color, Unifill, TextFill, TextOutline } = from;
  // A colour that is set wins. A fill that came from the file adds none either: then the file has
  // already said what the plain colour is, or that there is none.
  if (Color || Unifill || !TextFill || keptOf(from).some(({ item }) => item === T.TextFill)) return Unifill;
  // A visible line decides before the fill does.
  const shown = TextOutline?.isVisible() ? TextOutline.Fill : TextFill;
  // A solid fill serves as it is, a gradient gives its first colour, and other kinds give nothing.
  // Letters that run from red to blue are thus shown red.
  if (!(shown?.fill instanceof CGradFill)) return shown?.fill instanceof CSolidFill ? shown : undefined;
  const first = shown.fill.colors[0]?.color;
  return first ? CreateUniFillByUniColor(first) : undefined;
}

/**
 * Fonts and languages are objects of their own in the model, but their items stand flat among the
 * others, so `inside` only leads to the object. Shading and border are items that hold items, so
 * `inner` also gets a way to make the object.
 */
const formatting: readonly ItemField<CTextPr>[] = [
  styleName<CTextPr>(T.RStyle, 'RStyle'),
  ...inside<CTextPr, CRFonts>(
    ({ RFonts }) => RFonts,
    [
      themeFont(T.FontAscii, 'Ascii'),
      themeFont(T.FontHAnsi, 'HAnsi'),
      font<CRFonts>(T.FontAE, 'EastAsia'),
      font<CRFonts>(T.FontCS, 'CS'),
      byte<CRFonts>(T.FontHint, 'Hint'),
      text<CRFonts>(T.FontAsciiTheme, 'AsciiTheme'),
      text<CRFonts>(T.FontHAnsiTheme, 'HAnsiTheme'),
      text<CRFonts>(T.FontAETheme, 'EastAsiaTheme'),
      text<CRFonts>(T.FontCSTheme, 'CSTheme'),
    ],
  ),
  flag<CTextPr>(T.Bold, 'Bold'),
  flag<CTextPr>(T.BoldCs, 'BoldCS'),
  flag<CTextPr>(T.Italic, 'Italic'),
  flag<CTextPr>(T.ItalicCs, 'ItalicCS'),
  flag<CTextPr>(T.Caps, 'Caps'),
  flag<CTextPr>(T.SmallCaps, 'SmallCaps'),
  flag<CTextPr>(T.Strikeout, 'Strikeout'),
  flag<CTextPr>(T.DoubleStrikeout, 'DStrikeout'),
  flag<CTextPr>(T.Vanish, 'Vanish'),
  ownColor<CTextPr>(T.Color, T.ColorTheme, plainFill),
  twips<CTextPr>(T.SpacingTwips, 'Spacing'),
  halfPointsAsMm<CTextPr>(T.PositionHps, 'Position'),
  halfPoints<CTextPr>(T.FontSize, 'FontSize'),
  halfPoints<CTextPr>(T.FontSizeCs, 'FontSizeCS'),
  {
    items: [T.HighLight, T.HighLightNone],
    read({ stream }, into, item) {
      // For `HighLightNone` the item alone is the answer; its value is not read.
      into.HighLight = item === T.HighLight ? colorOf(stream.GetLong()) : highlight_None;
    },
    write({ memory }, framing, { HighLight }) {
      // Without a highlight set nothing is written, which differs from `highlight_None`. Colours
      // are packed with red on top: 255, 128, 0 becomes 0xFF8000.
      if (HighLight === highlight_None) framing.byte(memory, T.HighLightNone, 1);
      else if (HighLight) framing.long(memory, T.HighLight, (HighLight.r << 16) | (HighLight.g << 8) | HighLight.b);
    },
  },
  underline,
  inner<CTextPr, CDocumentShd>(T.Shd, 'Shd', shadingItems, () => new CDocumentShd()),
  inner<CTextPr, CDocumentBorder>(T.Border, 'Bdr', borderItems, () => new CDocumentBorder()),
  byte<CTextPr>(T.VertAlign, 'VertAlign'),
  flag<CTextPr>(T.RTL, 'RTL'),
  flag<CTextPr>(T.CS, 'CS'),
  ...inside<CTextPr, CLang>(
    ({ Lang }) => Lang,
    [language(T.Lang, 'Val'), language(T.LangEA, 'EastAsia'), language(T.LangBidi, 'Bidi')],
  ),
  byte<CTextPr>(T.Ligatures, 'Ligatures'),
  shapeLook(T.TextOutline, 'TextOutline', line),
  shapeLook(T.TextFill, 'TextFill', fill),
];

/** What was done to the mark of a paragraph stands in its formatting. */
export const markReviews = { Ins: T.Ins, Del: T.Del, MoveFrom: T.MoveFrom, MoveTo: T.MoveTo };

/** The formatting of text. */
export const textItems = new ItemList<CTextPr>(
  properties,
  [...formatting, formattingBefore(T.rPrChange, c_oSerRevision.rPr, new ItemList<CTextPr>(properties, formatting))],
  { elsewhere: Object.values(markReviews) },
);
