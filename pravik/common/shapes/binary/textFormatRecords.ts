/*
 * Turns the formatting of text in drawings from binary records into the model and back: of runs,
 * of paragraphs with their spacing, bullets and tabs, and of the levels of lists. Each form is a
 * table of attribute and child fields, and each field pairs a reading step with a writing step
 * that undoes it as far as the model allows. The forms nest: a list style holds paragraph
 * formatting, and that holds default run formatting. What the model has no place for is kept as
 * raw bytes with the formatting and written from there. Links of runs take another way, out
 * through the reader's textLink.
 */
import { UnderlineKind } from '../../base/codes/binary/documentProperties.ts';
import {
  TextParagraphAttribute as P,
  RunAttribute as R,
  RunChild,
  SpacingKind,
  TextAlign,
  TextCapitals,
  TextParagraphChild,
  TextStrike,
  TextTab,
  TextUnderline,
} from '../../base/codes/binary/presentationBinary.ts';
import {
  BULLET_TYPE_BULLET_AUTONUM,
  BULLET_TYPE_BULLET_BLIP,
  BULLET_TYPE_BULLET_CHAR,
  BULLET_TYPE_BULLET_NONE,
  BULLET_TYPE_COLOR_CLR,
  BULLET_TYPE_COLOR_CLRTX,
  BULLET_TYPE_SIZE_PCT,
  BULLET_TYPE_SIZE_PTS,
  BULLET_TYPE_SIZE_TX,
  BULLET_TYPE_TYPEFACE_BUFONT,
  BULLET_TYPE_TYPEFACE_TX,
} from '../../base/codes/bullets.ts';
import {
  linerule_Auto,
  linerule_Exact,
  tab_Center,
  tab_Decimal,
  tab_Left,
  tab_Right,
  vertalign_Baseline,
  vertalign_SubScript,
  vertalign_SuperScript,
} from '../../base/codes/textFormatting.ts';
import { FileStream } from '../../base/memory/FT_Stream2.ts';
import { keepItem, keptOf } from '../../base/records/keptItems.ts';
import { g_dKoef_pt_to_mm } from '../../base/units.ts';
import { CBuBlip, CBulletColor, CBulletSize, CBulletTypeface } from '../../format/bullets/bulletParts.ts';
import { CBullet } from '../../format/bullets/CBullet.ts';
import { CBulletType } from '../../format/bullets/CBulletType.ts';
import { CBlipFill } from '../../format/fills/CBlipFill.ts';
import { CUniFill } from '../../format/fills/CUniFill.ts';
import { TextListStyle } from '../../format/text/TextListStyle.ts';
import { CParaPr } from '../../formatting/paragraph/CParaPr.ts';
import { CParaTab, CParaTabs } from '../../formatting/paragraph/CParaTabs.ts';
import type { DrawingBullet } from '../../formatting/paragraph/drawingBullet.ts';
import type { ParaSpacing } from '../../formatting/paragraph/ParaSpacing.ts';
import { CTextPr } from '../../formatting/text/CTextPr.ts';
import { fontNamed } from '../../formatting/text/FontReference.ts';
import { g_oLcidIdToNameMap, g_oLcidNameToIdMap } from '../../numbers/cultureTable.ts';
import { uniColor } from './colorRecords.ts';
import {
  type AttributeField,
  arrayOf,
  byte,
  type ChildField,
  child,
  converted,
  DrawingRecord,
  emu,
  fewer,
  flag,
  int32,
  kept,
  keptAttributeOf,
  keptChild,
  number,
  oneOf,
  type RecordForm,
  text,
} from './DrawingRecord.ts';
import { blip, uniFill } from './fillRecords.ts';
import { ln } from './lineRecords.ts';
import { followedTarget, hyperlink } from './nonVisualRecords.ts';
import { isInSymbolFont } from './symbolText.ts';
import { typeface, writeKeptFont } from './typefaceRecord.ts';

// The formatting of text in drawings, in the records of text documents. Sizes in files are hundredths of a point.

const hundredthPoint = g_dKoef_pt_to_mm / 100;

/** Files name languages that no table here knows, and know names for some that are no longer usual. */
const language: AttributeField<CTextPr> = (() => {
  // Keeps the raw bytes of the name, for names that the number in the model cannot give back.
  const own = kept<CTextPr>('text', R.Lang);
  return {
    index: R.Lang,
    read(stream, into) {
      // The attribute may be read twice, first as a name and then as bytes to keep, so its start
      // is remembered.
      const start = stream.cur;
      const name = stream.GetString2();
      const id = g_oLcidNameToIdMap[name];
      into.Lang.Val = id;
      // The number is enough only if it leads back to the same name. When two names share a
      // number, the one that the second table does not give must be kept, or writing would replace
      // it with the other. An unknown name has no number and is kept too.
      if (id !== undefined && g_oLcidIdToNameMap[id] === name) return;
      stream.Seek2(start);
      own.read(stream, into);
    },
    write(writer, from) {
      const { Val } = from.Lang;
      const bytes = keptAttributeOf(from, R.Lang);
      // Kept bytes count only while their name still means the language of the model. After
      // somebody chooses another language the numbers differ, and the name from the table is
      // written. For an unknown name both sides are undefined, so it is written as it came.
      if (bytes && g_oLcidNameToIdMap[new FileStream(bytes).GetString2()] === Val) own.write(writer, from);
      else if (Val !== undefined) writer._WriteString2(R.Lang, g_oLcidIdToNameMap[Val]);
    },
  };
})();

/** The kinds of lines under text have the numbers of text documents, but for a single one and that under words alone. */
const kindOfLine = (value: number): number => (value === TextUnderline.words ? UnderlineKind.words : value);
/**
 * The way back of kindOfLine. A single line needs no case here: the model has it as an underline
 * without a kind, and the field for underlines deals with it first.
 */
const lineOfKind = (kind: number): number => (kind === UnderlineKind.words ? TextUnderline.words : kind);

// How far raised and lowered text stands, in thousandths of a percent.
const raised = 30_000;
const lowered = -25_000;
/**
 * These are the positions given for the model's three values. Reading looks at the sign alone, so
 * 30000 and 12000 both become superscript, and the exact height is not in VertAlign.
 */
const baselines = { [vertalign_Baseline]: 0, [vertalign_SuperScript]: raised, [vertalign_SubScript]: lowered };

type SlotName = 'Ascii' | 'EastAsia' | 'CS';
const fontOf = (type: number, slot: SlotName, other?: 'HAnsi'): ChildField<CTextPr> =>
  typeface(
    type,
    ({ RFonts }, name) => {
      // An empty name leaves the slot as it was.
      if (!name) return;
      RFonts[slot] = fontNamed(name);
      // The Latin font fills two slots of the model, but writing takes the name from the first
      // slot alone.
      if (other) RFonts[other] = fontNamed(name);
    },
    ({ RFonts }) => RFonts[slot]?.Name,
  );

/**
 * Has a name of its own because the run's field below takes over its reading and calls its writing
 * in one of two cases.
 */
const eastAsian = fontOf(RunChild.EastAsian, 'EastAsia');

const rightToLeft = new DrawingRecord<{ val?: boolean }>(() => ({}), [flag(0, 'val')]);

/** The formatting of a run. A file has one size, weight and slant for all scripts. */
export const textPr = new DrawingRecord<CTextPr>(
  () => new CTextPr(),
  [
    kept('text', R.AltLang),
    {
      ...flag<CTextPr>(R.Bold, 'Bold'),
      read(stream, into) {
        into.Bold = into.BoldCS = stream.GetBool();
      },
    },
    fewer(
      'long',
      R.Baseline,
      () => new CTextPr(),
      (into, value) => {
        // Zero is an explicit baseline and differs from undefined, which stands for no statement
        // at all.
        into.VertAlign = value > 0 ? vertalign_SuperScript : value < 0 ? vertalign_SubScript : vertalign_Baseline;
      },
      ({ VertAlign }) => (VertAlign === undefined ? undefined : baselines[VertAlign as keyof typeof baselines]),
    ),
    number(
      'byte',
      R.Cap,
      (into, value) => {
        // Both flags are set, even to false, so that an explicit "none" overrides inherited
        // capitals and is written again. Only when both are undefined does the attribute have no
        // value.
        into.Caps = value === TextCapitals.all;
        into.SmallCaps = value === TextCapitals.small;
      },
      ({ Caps, SmallCaps }) => {
        // If both flags are set, full capitals win.
        if (Caps) return TextCapitals.all;
        if (SmallCaps) return TextCapitals.small;
        return Caps === undefined && SmallCaps === undefined ? undefined : TextCapitals.none;
      },
    ),
    {
      ...flag<CTextPr>(R.Italic, 'Italic'),
      read(stream, into) {
        into.Italic = into.ItalicCS = stream.GetBool();
      },
    },
    kept('int32', R.Kern),
    language,
    kept('flag', R.NoProof),
    number(
      'long',
      R.Spacing,
      (into, value) => {
        // A value of 150 is one and a half points, held in millimetres. Negative values pass
        // through the same way and bring letters closer.
        into.Spacing = value * hundredthPoint;
      },
      ({ Spacing }) => (Spacing === undefined ? undefined : Spacing / hundredthPoint),
    ),
    number(
      'byte',
      R.Strike,
      (into, value) => {
        into.Strikeout = value === TextStrike.sngStrike;
        into.DStrikeout = value === TextStrike.dblStrike;
      },
      ({ Strikeout, DStrikeout }) => {
        // Double is asked first, so it wins if both flags are set. As with capitals, false means
        // an explicit "none" and undefined means nothing said.
        if (DStrikeout) return TextStrike.dblStrike;
        if (Strikeout) return TextStrike.sngStrike;
        return Strikeout === undefined && DStrikeout === undefined ? undefined : TextStrike.noStrike;
      },
    ),
    number(
      'long',
      R.Size,
      (into, value) => {
        into.FontSize = into.FontSizeCS = value / 100;
      },
      ({ FontSize }) => (FontSize === undefined ? undefined : FontSize * 100),
    ),
    number(
      'byte',
      R.Underline,
      (into, value) => {
        // None gives false without a kind, single gives true without a kind, and others give true
        // with their kind. Writing relies on this: true with an undefined kind goes out as a
        // single line.
        into.Underline = value !== TextUnderline.none;
        into.UnderlineKind =
          value === TextUnderline.none || value === TextUnderline.sng ? undefined : kindOfLine(value);
      },
      ({ Underline, UnderlineKind: kind }) => {
        if (Underline === undefined) return undefined;
        if (!Underline) return TextUnderline.none;
        return kind === undefined ? TextUnderline.sng : lineOfKind(kind);
      },
    ),
    kept('flag', R.Kumimoji),
    kept('flag', R.NormalizeH),
  ],
  [
    child(RunChild.Line, 'TextOutline', ln),
    child(RunChild.Fill, 'Unifill', uniFill),
    {
      types: [RunChild.Highlight],
      read(reader, into) {
        into.HighlightColor = uniColor.read(reader) ?? undefined;
      },
      write: (writer, { HighlightColor }) =>
        writer.WriteRecord2(RunChild.Highlight, HighlightColor, (color) => uniColor.write(writer, color)),
    },
    fontOf(RunChild.Latin, 'Ascii', 'HAnsi'),
    {
      ...eastAsian,
      write(writer, from) {
        // A run of signs has the symbol font in its East Asian slot. Writing that slot as it
        // stands would name the symbol font as the font for East Asian letters, so the font put
        // aside by splitSymbols goes out instead.
        if (isInSymbolFont(from)) writeKeptFont(writer, from, RunChild.EastAsian);
        else eastAsian.write(writer, from);
      },
    },
    fontOf(RunChild.Complex, 'CS'),
    {
      // The link of a text stands among its formatting, and is no part of it. One that leads nowhere is no link.
      types: [RunChild.HlinkClick],
      read(reader, into) {
        const { stream } = reader;
        // The four bytes skipped here come before the body of the record. They are left out of the
        // copy because WriteRecord2 makes the frame anew around the kept bytes.
        const body = stream.cur + 4;
        const link = hyperlink.read(reader);
        // Must come after the link is read, since the end of the copy is where that reading left
        // the stream.
        const bytes = stream.data.slice(body, stream.cur);
        // The link goes to the reader only if textLink is not undefined and the link has a target.
        // Otherwise its bytes stay with the formatting, so that nothing is lost on writing.
        if (link && reader.textLink !== undefined && followedTarget(link)) reader.textLink = { link, bytes };
        else keepItem(into, keptChild(RunChild.HlinkClick), bytes);
      },
      write(writer, from) {
        // Only kept links are written from here. One that was handed over through textLink is not
        // among the kept items.
        const bytes = keptOf(from).find(({ item }) => item === keptChild(RunChild.HlinkClick))?.bytes;
        writer.WriteRecord2(RunChild.HlinkClick, bytes, (value) => writer.WriteBuffer(value));
      },
    },
    {
      types: [RunChild.Rtl],
      read(reader, into) {
        // A record without the flag counts as true: its presence already says right to left.
        into.RTL = rightToLeft.read(reader).val ?? true;
      },
      write: (writer, { RTL }) => writer.WriteRecord2(RunChild.Rtl, RTL, (val) => rightToLeft.write(writer, { val })),
    },
  ],
);

// Paragraphs

/** Lines that are so many times as high as usual, or have a height. */
interface StoredSpacing {
  /**
   * The kind decides the unit of val: thousandths of a percent, or hundredths of a point.
   */
  readonly kind: number;
  readonly val: number;
}
/**
 * The kind is not a field inside the record but the type of the record itself, so it is added on
 * reading and left out on writing. A missing val counts as 0.
 */
const amount = (kind: number): RecordForm<StoredSpacing> =>
  converted<{ val?: number }, StoredSpacing>(
    new DrawingRecord<{ val?: number }>(() => ({}), [int32(0, 'val')]),
    ({ val }) => ({ kind, val: val ?? 0 }),
    ({ val }) => ({ val }),
  );
const spacing = oneOf<StoredSpacing>(
  { [SpacingKind.percent]: amount(SpacingKind.percent), [SpacingKind.points]: amount(SpacingKind.points) },
  ({ kind }) => kind,
);
/**
 * Joins a spacing record to the Spacing of a paragraph. The callbacks do the conversion of units:
 * take gets the stored number unchanged, and give returns undefined when the paragraph says
 * nothing.
 */
const spacingOf = (
  type: number,
  take: (into: ParaSpacing, isPercent: boolean, value: number) => void,
  give: (from: ParaSpacing) => StoredSpacing | undefined,
): ChildField<CParaPr> => ({
  types: [type],
  read(reader, into) {
    const stored = spacing.read(reader);
    if (stored) take(into.Spacing, stored.kind === SpacingKind.percent, stored.val);
  },
  write: (writer, from) => writer.WriteRecord2(type, give(from.Spacing), (value) => spacing.write(writer, value)),
});

/**
 * One usual line as a stored share: 150000 is read as 1.5 lines, and 1.5 is written as 150000.
 */
const wholeLine = 100_000;
const percentage = (val: number): StoredSpacing => ({ kind: SpacingKind.percent, val: Math.round(val) });
/**
 * Rounds to whole hundredths of a point, as the record holds an integer.
 */
const millimetres = (length: number): StoredSpacing => ({
  kind: SpacingKind.points,
  val: Math.round(length / hundredthPoint),
});

/**
 * The gap before or after a paragraph, as a length or as a share. A stored 20000 becomes 20
 * percent and goes back as 20000. If both are set, the share is written and the length is not.
 */
const gap = (type: number, length: 'Before' | 'After', share: 'BeforePct' | 'AfterPct'): ChildField<CParaPr> =>
  spacingOf(
    type,
    (into, isPercent, value) => {
      if (isPercent) into[share] = value / 1000;
      else into[length] = value * hundredthPoint;
    },
    ({ [length]: own, [share]: ownShare }) =>
      ownShare !== undefined ? percentage(ownShare * 1000) : own !== undefined ? millimetres(own) : undefined,
  );

// Bullets: each part is a record of its kind.

interface BulletPart {
  type?: number | undefined;
}
/**
 * Builds a form with one record for each kind of a part. The part gets its type as it is created,
 * because the type of the record is the only place that tells it. Object.entries turns the numbers
 * into strings, hence the conversion back.
 */
const bulletPart = <Part extends BulletPart>(
  create: () => Part,
  kinds: Readonly<Record<number, readonly [AttributeField<Part>[], ChildField<Part>[]]>>,
): RecordForm<Part> =>
  oneOf<Part>(
    Object.fromEntries(
      Object.entries(kinds).map(([type, fields]) => [
        type,
        new DrawingRecord<Part>(() => Object.assign(create(), { type: Number(type) }), ...fields),
      ]),
    ),
    ({ type }) => type ?? -1,
  );
/**
 * For kinds that say everything by their type and have no fields.
 */
const plain = [[], []] satisfies [[], []];

const bulletColor = bulletPart(() => new CBulletColor(), {
  [BULLET_TYPE_COLOR_CLRTX]: plain,
  [BULLET_TYPE_COLOR_CLR]: [[], [child(0, 'UniColor', uniColor)]],
});
/**
 * Percent and points share the field val, so its number means nothing without the type beside it.
 */
const bulletSize = bulletPart(() => new CBulletSize(), {
  [BULLET_TYPE_SIZE_TX]: plain,
  [BULLET_TYPE_SIZE_PCT]: [[int32(0, 'val')], []],
  [BULLET_TYPE_SIZE_PTS]: [[int32(0, 'val')], []],
});
/**
 * Only the name at index 3 reaches the model. The other three are kept as bytes.
 */
const bulletFont: ReturnType<typeof kept<CBulletTypeface>>[] = [
  kept('text', 0),
  kept('text', 1),
  kept('text', 2),
  text(3, 'typeface'),
];
const bulletTypeface = bulletPart(() => new CBulletTypeface(), {
  [BULLET_TYPE_TYPEFACE_TX]: plain,
  [BULLET_TYPE_TYPEFACE_BUFONT]: [bulletFont, []],
});
/**
 * The model wraps the picture of a bullet in a general fill, while the record holds the picture
 * alone. If the fill is not a picture, an empty one is written in its place.
 */
const picture: RecordForm<CBuBlip> = converted<CBlipFill, CBuBlip>(
  blip,
  (fill) => {
    const result = new CBuBlip();
    result.blip = new CUniFill();
    result.blip.fill = fill;
    return result;
  },
  (result) => (result.blip?.fill instanceof CBlipFill ? result.blip.fill : new CBlipFill()),
);
const bulletType = bulletPart(() => new CBulletType(), {
  [BULLET_TYPE_BULLET_NONE]: plain,
  [BULLET_TYPE_BULLET_AUTONUM]: [[byte(0, 'AutoNumType'), int32(1, 'startAt')], []],
  [BULLET_TYPE_BULLET_CHAR]: [[text(0, 'Char')], []],
  [BULLET_TYPE_BULLET_BLIP]: [[], [child(0, 'Blip', picture)]],
});

/**
 * A paragraph has up to four bullet records, and each fills one part of the same Bullet.
 */
const bulletOf = <Name extends 'bulletColor' | 'bulletSize' | 'bulletTypeface' | 'bulletType'>(
  type: number,
  name: Name,
  form: RecordForm<NonNullable<CBullet[Name]>>,
): ChildField<CParaPr> => ({
  types: [type],
  read(reader, into) {
    const part = form.read(reader);
    if (!part) return;
    // Whichever part comes first creates the bullet. The later ones must add to it, or the parts
    // already read would be lost.
    into.Bullet ??= new CBullet() as unknown as DrawingBullet;
    Object.assign(into.Bullet, { [name]: part });
  },
  write: (writer, { Bullet }) =>
    writer.WriteRecord2(type, Bullet?.[name] as NonNullable<CBullet[Name]> | undefined, (part) =>
      form.write(writer, part),
    ),
});

/**
 * Looked up by stored number on reading and searched by the model's value on writing. Either way,
 * what is not in the table becomes a left tab.
 */
const tabKinds = {
  [TextTab.l]: tab_Left,
  [TextTab.ctr]: tab_Center,
  [TextTab.r]: tab_Right,
  [TextTab.dec]: tab_Decimal,
};
const tab = new DrawingRecord<CParaTab>(
  () => new CParaTab(tab_Left, 0),
  [
    emu(0, 'Pos'),
    number(
      'byte',
      1,
      (into, value) => {
        into.Value = tabKinds[value] ?? tab_Left;
      },
      ({ Value }) => Number(Object.keys(tabKinds).find((kind) => tabKinds[Number(kind)] === Value) ?? TextTab.l),
    ),
  ],
);
const tabs: RecordForm<CParaTabs> = converted(
  arrayOf(tab),
  (stops) => {
    const result = new CParaTabs();
    for (const stop of stops) result.Add(stop);
    return result;
  },
  ({ Tabs }) => Tabs,
);

const indent = (index: number, side: 'Left' | 'Right' | 'FirstLine'): AttributeField<CParaPr> => {
  // The lengths lie in Ind and not in the paragraph's formatting itself, so the field is made for
  // Ind, and the functions below hand that object on.
  const field = emu<CParaPr['Ind']>(index, side);
  return {
    index,
    read: (stream, { Ind }) => field.read(stream, Ind),
    write: (writer, { Ind }) => field.write(writer, Ind),
  };
};

/** Alignments that only some scripts tell from others. */
const alike: Readonly<Record<number, number>> = {
  [TextAlign.justLow]: TextAlign.just,
  [TextAlign.thaiDist]: TextAlign.dist,
};

/** How a paragraph stands, or those of a level of lists. */
export const paraPr = new DrawingRecord<CParaPr>(
  () => new CParaPr(),
  [
    fewer(
      'byte',
      P.Align,
      () => new CParaPr(),
      (into, value) => {
        // Low justification becomes plain justification and the Thai distribution the plain one.
        // Other values have the same numbers in files and in the model.
        into.Jc = alike[value] ?? value;
      },
      ({ Jc }) => Jc,
    ),
    emu(P.DefaultTab, 'DefaultTab'),
    kept('flag', P.EastAsianLineBreak),
    kept('byte', P.FontAlign),
    kept('flag', P.HangingPunctuation),
    indent(P.Indent, 'FirstLine'),
    kept('flag', P.LatinLineBreak),
    int32(P.Level, 'Lvl'),
    indent(P.MarginLeft, 'Left'),
    indent(P.MarginRight, 'Right'),
    flag(P.Rtl, 'Bidi'),
  ],
  [
    spacingOf(
      TextParagraphChild.LineSpacing,
      (into, isPercent, value) => {
        // A share of 90000 gives 0.9 lines with the automatic rule. A stored 1200 gives twelve
        // points in millimetres with the exact rule. Line has no unit without LineRule, so both
        // are set together.
        into.Line = isPercent ? value / wholeLine : value * hundredthPoint;
        into.LineRule = isPercent ? linerule_Auto : linerule_Exact;
      },
      ({ Line, LineRule }) => {
        if (Line === undefined) return undefined;
        // A line without a rule counts as a multiple. A rule other than the automatic one is
        // written as a height and is read again as exact.
        return LineRule === undefined || LineRule === linerule_Auto ? percentage(Line * wholeLine) : millimetres(Line);
      },
    ),
    gap(TextParagraphChild.SpaceAfter, 'After', 'AfterPct'),
    gap(TextParagraphChild.SpaceBefore, 'Before', 'BeforePct'),
    bulletOf(TextParagraphChild.BulletColor, 'bulletColor', bulletColor),
    bulletOf(TextParagraphChild.BulletSize, 'bulletSize', bulletSize),
    bulletOf(TextParagraphChild.BulletTypeface, 'bulletTypeface', bulletTypeface),
    bulletOf(TextParagraphChild.Bullet, 'bulletType', bulletType),
    child(TextParagraphChild.Tabs, 'Tabs', tabs),
    child(TextParagraphChild.DefaultRun, 'DefaultRunPr', textPr),
  ],
);

/**
 * The numbers 0 to 9 serve both as types of records and as places in levels.
 */
const levelTypes = Array.from({ length: 10 }, (_, level) => level);
/** The formatting of each level; what holds outside of lists stands behind the nine. */
export const textListStyle = new DrawingRecord<TextListStyle>(() => new TextListStyle(), null, [
  {
    types: levelTypes,
    read(reader, { levels }, level) {
      // The type of the record is the index, so levels may come in any order and some may be
      // absent.
      levels[level] = paraPr.read(reader);
    },
    write(writer, { levels }) {
      for (const level of levelTypes)
        writer.WriteRecord2(level, levels[level], (properties) => paraPr.write(writer, properties));
    },
  },
]);
