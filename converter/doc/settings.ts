import { sha1 } from '@noble/hashes/legacy.js';
import { toBase64 } from '#pravik/common/base/codecs/plainBase64.ts';
import { compatibilityFlags } from '#pravik/common/base/codes/binary/documentBinary.ts';
import { olderPasswordKey } from '#pravik/common/protection/olderPasswordKey.ts';
import { hashPassword } from '../encryption/passwordHash.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Bytes } from './Bytes.ts';
import type { DocumentFile } from './DocumentFile.ts';
import { Table } from './FileInformation.ts';
import { readNames } from './tables.ts';
import { type Attributes, hexColor, numberFormat } from './values.ts';

const restarts = [undefined, 'eachSect', 'eachPage'];
const footnotePlaces = ['sectEnd', undefined, 'beneathText'];
/** Records of this length and more tell whether a document that takes comments alone takes none. */
const withReadOnly = 616;

/**
 * The layout rules of older programs, a bit each. An exclamation mark stands before rules that hold where their bit is not
 * set, a dash where nobody else knows the rule.
 */
const olderRules = [
  'noTabHangInd noSpaceRaiseLower suppressSpBfAfterPgBrk wrapTrailSpaces printColBlack noColumnBalance ' +
    'convMailMergeEsc suppressTopSpacing useSingleBorderforContiguousCells - showBreaksInFrames ' +
    'swapBordersFacingPages !doNotLeaveBackslashAlone !doNotExpandShiftReturn !ulTrailSpace ' +
    '!balanceSingleByteDoubleByteWidth - spacingInWholePoints printBodyTextBeforeHeader noLeading !spaceForUL ' +
    'mwSmallCaps - truncateFontHeightsLikeWP6 subFontBySize lineWrapLikeWord6 doNotSuppressParagraphBorders - - ' +
    'wpSpaceWidth wpJustification usePrinterMetrics',
  'shapeLayoutLikeWW8 footnoteLayoutLikeWW8 doNotUseHTMLParagraphAutoSpacing !adjustLineHeightInTable ' +
    'forgetLastTabAlignment autoSpaceLikeWord95 alignTablesRowByRow layoutRawTableWidth layoutTableRowsApart ' +
    'useWord97LineBreakRules doNotBreakWrappedTables doNotSnapToGridInCell selectFldWithFirstOrLastChar ' +
    'applyBreakingRules doNotWrapTextWithPunct doNotUseEastAsianBreakRules useWord2002TableStyleRules growAutofit ' +
    'useNormalStyleForList doNotUseIndentAsNumberingTabStop useAltKinsokuLineBreakRules ' +
    'allowSpaceOfSameStyleInTable doNotSuppressIndentation doNotAutofitConstrainedTables ' +
    'autofitToFirstFixedWidthCell underlineTabInNumList displayHangulFixedWidth splitPgBreakAndParaMark ' +
    'doNotVertAlignCellWithSp doNotBreakConstrainedForcedTable doNotVertAlignInTxbx useAnsiKerningPairs',
].map((names) => names.split(' '));
/** Where the words of these bits are. Documents of the first editions lack the later ones, and keep to these. */
const [basicRules, laterRules, usualLaterRules] = [84, 512, 0xc];
/** Shorter records are of editions that knew no other way than that of some rules. */
const [withNewestRules, formerlyFixed] = [674, 0xfdfc_0000];

function compatibility(record: Bytes): XmlElement | undefined {
  const later = record.length > laterRules ? record.u32(laterRules) : usualLaterRules;
  const words = [record.u32(basicRules), record.length < withNewestRules ? later | formerlyFixed : later];
  const rules = new Set(
    olderRules.flatMap((names, word) =>
      names.flatMap((name, bit) => {
        const isSet = ((words[word]! >>> bit) & 1) === 1;
        return isSet === name.startsWith('!') ? [] : name.replace('!', '');
      }),
    ),
  );
  const found = compatibilityFlags.filter((name) => rules.has(name));
  return found.length > 0
    ? xml(
        'w:compat',
        {},
        found.map((name) => xml(`w:${name}`)),
      )
    : undefined;
}

const typography = 90;
const letterSpacings = ['doNotCompress', 'compressPunctuation', 'compressPunctuationAndJapaneseKana'];
/** Whose own rules tell where lines may break. */
const ruleLanguages = [undefined, 'ja-JP', 'zh-CN', 'ko-KR', 'zh-TW'];
/** Where the letters are with which no line may begin, and those with which none may end; before both, their counts. */
const [notFirst, notLast] = [96, 298];

/** How letters of East Asia stand beside each other, and where their lines may not break. */
function typographySettings(record: Bytes): (XmlElement | undefined)[] {
  if (record.length < notLast) return [];
  const flags = record.u16(typography);
  const level = (flags >> 3) & 3;
  const language = level === 2 ? ruleLanguages[(flags >> 7) & 7] : undefined;
  const letters = (name: string, at: number, count: number): XmlElement | undefined =>
    language && count > 0 ? xml(name, { 'w:lang': language, 'w:val': record.letters(at, count) }) : undefined;
  return [
    flags & 1 ? undefined : xml('w:noPunctuationKerning'),
    xml('w:characterSpacingControl', { 'w:val': letterSpacings[(flags >> 1) & 3] ?? 'doNotCompress' }),
    level === 1 ? xml('w:strictFirstAndLastChars') : undefined,
    letters('w:noLineBreaksAfter', notLast, Math.min(record.u16(94), 51)),
    letters('w:noLineBreaksBefore', notFirst, Math.min(record.u16(92), 101)),
  ];
}

/** How notes are numbered where no section says otherwise, and the notes that part them from the text. */
function noteSettings(kind: string, place: string | undefined, numbers: number, format: number): XmlElement {
  const value = (name: string, said: string | number | undefined): XmlElement | undefined =>
    said === undefined ? undefined : xml(name, { 'w:val': said });
  const first = numbers >> 2;
  return xml(
    `w:${kind}Pr`,
    {},
    value('w:pos', place),
    value('w:numFmt', numberFormat(format)),
    value('w:numStart', first > 1 ? first : undefined),
    value('w:numRestart', restarts[numbers & 3]),
    [-1, 0].map((id) => xml(`w:${kind}`, { 'w:id': id })),
  );
}

/** What newer files keep of a password that older programs know by a key of four bytes. */
const keptKey = (key: string): Attributes => ({
  'w:cryptProviderType': 'rsaFull',
  'w:cryptAlgorithmClass': 'hash',
  'w:cryptAlgorithmType': 'typeAny',
  'w:cryptAlgorithmSid': 4,
  'w:cryptSpinCount': 0,
  'w:hash': toBase64(hashPassword(sha1, key, new Uint8Array(0), 0)),
  'w:salt': '',
});

/** The password without which a document is only read; it stands among the names of what belongs to the document. */
export const passwordToChange = (belongings: Bytes): string => readNames(belongings)[17]?.name ?? '';

/** What nobody may do without the password, of which the file keeps a key of four bytes. */
function protection(record: Bytes): XmlElement | undefined {
  const isReadOnly = record.length >= withReadOnly && (record.u8(594) & 1) !== 0;
  const edit =
    record.u8(7) & 2
      ? 'forms'
      : record.u8(6) & 0x10
        ? isReadOnly
          ? 'readOnly'
          : 'comments'
        : record.u8(7) & 0x40
          ? 'trackedChanges'
          : undefined;
  if (!edit) return undefined;
  const about = { 'w:edit': edit, 'w:enforcement': 1 };
  if (record.u32(78) === 0) return xml('w:documentProtection', about);
  return xml('w:documentProtection', { ...about, ...keptKey(hexColor(...record.part(78, 4).data)) });
}

/** What macros and fields keep under names of their own: all names stand before the values. */
function variableElements(table: Bytes): XmlElement | undefined {
  const names = readNames(table);
  let at = names.reduce((end, { name, further }) => end + 2 + name.length * 2 + further.length, 6);
  const variables = names.flatMap(({ name }) => {
    const value = table.letters(at + 2, table.u16(at));
    at += 2 + table.u16(at) * 2;
    return name ? xml('w:docVar', { 'w:name': name, 'w:val': value.replace(/\0+$/, '') }) : [];
  });
  return variables.length > 0 ? xml('w:docVars', {}, variables) : undefined;
}

/** The settings of a whole document, from the record of its own that they have. */
export function readSettings(file: Pick<DocumentFile, 'table'>, hasGround: boolean): XmlElement {
  const record = file.table(Table.Settings);
  const toChange = passwordToChange(file.table(Table.Belongings));
  const flag = (name: string, at: number, bit: number): XmlElement | undefined =>
    record.u8(at) & bit ? xml(name) : undefined;
  const hasRecord = record.length > 54;
  const hyphenates = (record.u8(5) & 0x10) !== 0;
  const endnoteFormat = record.length > 494 ? record.u16(494) : 2;
  return xml(
    'w:settings',
    {},
    toChange ? xml('w:writeProtection', keptKey(olderPasswordKey(toChange))) : undefined,
    hasGround ? xml('w:displayBackgroundShape') : undefined,
    flag('w:mirrorMargins', 6, 0x20),
    flag('w:gutterAtTop', 83, 0x80),
    flag('w:trackRevisions', 5, 0x80),
    protection(record),
    xml('w:defaultTabStop', { 'w:val': record.u16(10) || 720 }),
    flag('w:autoHyphenation', 5, 0x10),
    hyphenates && record.u16(16) ? xml('w:consecutiveHyphenLimit', { 'w:val': record.u16(16) }) : undefined,
    hyphenates && record.u16(14) ? xml('w:hyphenationZone', { 'w:val': record.u16(14) }) : undefined,
    hyphenates && !(record.u8(5) & 8) ? xml('w:doNotHyphenateCaps') : undefined,
    flag('w:evenAndOddHeaders', 0, 1),
    typographySettings(record),
    noteSettings(
      'footnote',
      hasRecord ? footnotePlaces[(record.u8(0) >> 5) & 3] : undefined,
      record.u16(2),
      record.u16(492) || 0,
    ),
    noteSettings(
      'endnote',
      hasRecord && (record.u16(54) & 3) === 0 ? 'sectEnd' : undefined,
      record.u16(52),
      endnoteFormat,
    ),
    hasRecord ? compatibility(record) : undefined,
    variableElements(file.table(Table.Variables)),
  );
}
