/*
 * Tables of the differences between a file and its saved form that are not held against the
 * converter. An entry passes over its place altogether, turns values of equal meaning into equal
 * strings, or decides by the element whether anything is said at all. A second table does the same
 * for whole parts, by the relationship that leads to them. Nothing is compared here: the code only
 * holds patterns, reasons and small pure functions.
 */
import type { XmlElement } from '#converter/xml/XmlElement.ts';

/** A difference between a file and its saved form that takes nothing from anybody, with the reason. */
export interface Harmless {
  /** The place: an element by its path, an attribute behind "@", or the order of its children. */
  readonly what: RegExp;
  /**
   * Required, so no entry can be added without its reason.
   */
  readonly why: string;
  /** What a value means; nothing is the same as no such attribute. */
  readonly value?: (value: string) => string | undefined;
  /** Whether an element says nothing. Without this and without values the place never counts. */
  readonly isNothing?: (element: XmlElement) => boolean;
}

/**
 * Tied to both ends, so that `10` or `0.5` is no switch; case counts as well.
 */
const isOff = /^(0|false|off)$/;
const isOn = /^(1|true|on)$/;
/**
 * The list of attributes is flat, with names at even places and values at odd ones, so only even
 * places are tested. `count="0"` alone still leaves an element empty, while `w:val="1"` or a blank
 * as text does not.
 */
const isEmpty = ({ attributes, children, text }: XmlElement): boolean =>
  attributes.every((name, at) => at % 2 === 1 || name === 'count') && children.length === 0 && text === '';
/**
 * Gives both sides the same number of digits, so that noise behind them disappears: with 6 digits
 * `0.75` and `0.7500000001` both become `0.750000`.
 */
const rounded =
  (digits: number) =>
  (value: string): string =>
    Number(value).toFixed(digits);

/**
 * Each pattern ends in `$`; without it an entry for an element would also cover what lies below
 * it. A pattern without `^` matches at any depth, so `a:blip@r:embed` is found wherever a picture
 * stands, while `^workbook/fileVersion` has to be the whole path. Several patterns may match one
 * path.
 */
export const harmless: readonly Harmless[] = [
  { what: /a:normAutofit@(fontScale|lnSpcReduction)$/, why: 'letters are made smaller anew where a text has changed' },

  // What programs note for themselves
  { what: /[@/]w:rsid\w*$|@w14:(paraId|textId)$|@wp14:(editId|anchorId)$/, why: 'marks of editing sessions' },
  { what: /@xr\d*:uid$|\/xr:revisionPtr$/, why: 'marks of editing sessions' },
  { what: /@(dirty|err|smtClean)$/, why: 'marks of a spelling check, made anew by each program' },
  { what: /\/x15ac:absPath$/, why: 'the folder of the file on the computer of its author' },
  { what: /^workbook\/fileVersion$/, why: 'names the program that saved the file last' },
  { what: /@x14ac:(dyDescent|knownFonts)$/, why: 'measured fonts of another computer' },
  { what: /@(count|uniqueCount|spans)$|\/dimension$/, why: 'counts what follows' },
  { what: /^a:fld\/a:t$/, why: 'dates and numbers that are made anew whenever they are shown' },

  {
    what: /^cp:coreProperties\/(cp:(lastModifiedBy|revision)|dcterms:modified)$/,
    why: 'who has saved the file, and when',
  },

  // Cells and their formats
  { what: /[cC]olor@indexed$/, why: 'a color that a file names by its number is written by its value' },
  { what: /row@thick(Top|Bot)$/, why: 'tells of the lines of its cells' },
  {
    what: /(^|\/)numFmt$/,
    why: 'a code that all programs have for the number',
    // Numbers from 164 on belong to the file itself, so their codes are compared: a format with
    // the id 14 says nothing, one with 164 does.
    isNothing: (format) => Number(format.get('numFmtId')) < 164,
  },
  { what: /^styleSheet\/numFmts$/, why: 'what is in use is compared there' },
  { what: /\/is\/phoneticPr$/, why: 'how readings would look that the text does not have' },
  { what: /phoneticPr@fontId$/, why: 'fonts get other numbers, and the first is always there' },
  { what: /\/sheetView\/(selection|pivotSelection)$/, why: 'the cells that somebody looked at last' },

  // Ids that only have to differ
  { what: /(w:abstractNum@w:abstractNumId|w:num@w:numId|numFmt@numFmtId)$/, why: 'an id: what it names is compared' },
  { what: /w:(footnote|endnote|comment)@w:id$/, why: 'an id: what it names is compared' },
  {
    what: /w:(bookmark|move\w*Range|comment|perm)(Start|End|RangeStart|RangeEnd)@w:id$/,
    why: 'an id that joins two ends',
  },
  {
    what: /(^|\/)w:(ins|del|moveFrom|moveTo|\w+Change|cellIns|cellDel|cellMerge)@w:id$/,
    why: 'an id that nothing refers to',
  },
  { what: /\/p:sld(Master|Layout)Id@id$|^a:fld@id$/, why: 'an id that nothing refers to' },
  { what: /\/p:spTree\/p:nvGrpSpPr\/p:cNvPr@(id|name)$/, why: 'the tree of a slide is no drawing' },

  {
    what: /a:blip@r:embed$/,
    why: 'a picture that was lost before',
    // The same words as in the first entry of `harmlessParts`, which excuses the part behind this
    // picture. Other values go through as they are and are compared.
    value: (value) => (value === 'image NULL' ? undefined : value),
  },
  { what: /dsp:dataModelExt@relId$/, why: 'an id: the part that it names is compared' },

  // Several forms that mean the same
  {
    what: /c:(axId|crossAx)@val$/,
    why: 'the number of an axis, with or without a sign; 0 is none',
    // The shift by nothing turns a negative number into its unsigned twin: `-1` and `4294967295`
    // both give `4294967295`. Without it one axis would look like two.
    value: (value) => (value === '0' ? undefined : String(Number(value) >>> 0)),
  },
  { what: /Chart\/c:axId$/, why: 'no axis', isNothing: (axis) => axis.get('val') === '0' },
  { what: /^(cp:coreProperties|ep:Properties): other order$/, why: 'they may stand in any order' },
  { what: /@mc:(Ignorable|PreserveAttributes|PreserveElements|ProcessContent)$/, why: 'speaks of namespaces' },
  { what: /@xml:space$/, why: 'the text itself tells of its blanks' },
  {
    what: /\/\w+:cNv\w+Pr$/,
    why: 'locks that lock nothing',
    // True for `<p:cNvSpPr/>` and for one that holds just `<a:spLocks/>`. With `<a:spLocks
    // noGrp="1"/>` it is false, since a lock is set there.
    isNothing: ({ attributes, children }) =>
      attributes.length === 0 && children.every((child) => /Locks$/.test(child.name) && isEmpty(child)),
  },
  {
    what: /(^|\/)(a:(avLst|endParaRPr|objectDefaults|extraClrSchemeLst|lstStyle|pPr|tcPr|srcRect|\w+Locks)|c:layout|w:(\w*Pr|\w*Mar|(pg|tbl|tc)Borders|pBdr|rFonts|lang|ind|spacing)|m:\w*Pr|dxfs|workbookPr)$/,
    why: 'an empty list',
    isNothing: isEmpty,
  },
  {
    what: /\w+:cNv\w+Pr$/,
    why: 'locks that forbid nothing',
    // Looser than the entry above for such elements: any empty child will do, whatever its name.
    isNothing: (element) => element.attributes.length === 0 && element.children.every(isEmpty),
  },
  { what: /wp:anchor\/wp:simplePos@[xy]$/, why: 'a place that counts only where the drawing says so' },
  {
    what: /^[wa]:r$/,
    why: 'a run without content',
    // Formatting alone doesn't make content, so `:rPr` passes with whatever it holds, and `:t`
    // only without text. Any other child, such as a tab or a break, makes the run count.
    isNothing: ({ children }) => children.every(({ name, text }) => /:rPr$/.test(name) || (/:t$/.test(name) && !text)),
  },
  { what: /^border\/\w+$/, why: 'a line without a kind is none', isNothing: (line) => !line.get('style') },
  { what: /@(macro|textlink)$/, why: 'an empty name', value: (value) => value || undefined },
  { what: /dgm:rule@(fact|max)$/, why: 'no number', value: (value) => (value === 'NaN' ? undefined : value) },
  {
    what: /patternFill\/bgColor$|border\/\w+\/color$/,
    why: 'the automatic color',
    // A color without `auto` is tested as empty text, which `isOn` refuses, so it is compared
    // unless its `indexed` is 64.
    isNothing: (color) => color.get('indexed') === '64' || isOn.test(color.get('auto') ?? ''),
  },
  {
    what: /\/p:spTree\/p:grpSpPr\/a:xfrm$/,
    why: 'the tree of a slide lies where the slide does',
    // Odd places hold the values. `<a:off x="0" y="0"/>` says nothing, but a single value other
    // than `0` in any child makes the whole frame count.
    isNothing: ({ children }) =>
      children.every(({ attributes }) => attributes.every((text, at) => at % 2 === 0 || text === '0')),
  },
  { what: /w:br@w:type$/, why: 'the usual kind', value: (value) => (value === 'textWrapping' ? undefined : value) },
  { what: /w:tab@w:val$/, why: 'an old name for the same', value: (value) => (value === 'num' ? 'left' : value) },
  { what: /pageMargins@\w+$/, why: 'a millionth of an inch', value: rounded(6) },
  {
    what: /(^|\/)[wm]:[^@]*@[wm]:val$/,
    why: 'a switch that is on may say so or not',
    // The pattern takes in every `val` of these two namespaces, not only switches, so other words
    // such as `center` have to pass unchanged. `<w:b/>`, `w:val="1"` and `w:val="true"` all become
    // undefined, the same as no attribute; `off` and `false` become `0` and stay different from
    // them.
    value: (value) => (isOn.test(value) ? undefined : isOff.test(value) ? '0' : value),
  },
];

/** Parts that need not come back, by the relationship to them. */
export const harmlessParts: readonly { readonly kind: RegExp; readonly why: string }[] = [
  { kind: /^image NULL$/, why: 'a picture that was lost before' },
  { kind: /^thumbnail$/, why: 'shows the file as it was before the edit' },
  { kind: /^calcChain$/, why: 'the order of the last calculation, made anew by each program' },
  { kind: /^stylesWithEffects$/, why: 'a twin of the styles for one older program' },
];
