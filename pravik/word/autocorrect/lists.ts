import * as bullets from '../../common/base/codes/bullets.ts';
import { historydescription_Document_AutomaticListAsType } from '../../common/base/codes/historyDescriptions.ts';
import {
  c_oKweNumberingFormat as formats,
  c_oKweNumberingLevel as kinds,
  c_oKweMultiLevelNumbering as lists,
} from '../../common/base/codes/numberingFormats.ts';
import type { CBullet } from '../../common/format/bullets/CBullet.ts';
import { createBullet } from '../../common/format/bullets/createBullet.ts';
import { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { CPresentation } from '../../slide/model/CPresentation.ts';
import type { CDocument } from '../document/CDocument.ts';
import { CNumberingLvl } from '../numbering/CNumberingLvl.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { Indents } from '../paragraph/paragraphFormatting.ts';
import { replaceSigns } from './signs.ts';

/** How many paragraphs may stand between a list and the one that goes on with it. */
const farthest = 50;

const documentBullets: Readonly<Record<string, readonly [text: string, font: string] | undefined>> = {
  '*': ['\u00b7', 'Symbol'],
  '-': ['\u2013', 'Arial'],
  '>': ['\u00d8', 'Wingdings'],
};
const slideBullets: typeof documentBullets = { ...documentBullets, '*': ['\u2022', 'Arial'] };

/** The first number of each kind of list, with its format in documents, and on slides behind ".", ")" and "( )". */
const firstNumbers: Readonly<Record<string, readonly [format: number, onSlides: readonly number[]] | undefined>> = {
  '1': [
    formats.Decimal,
    [
      bullets.numbering_presentationnumfrmt_ArabicPeriod,
      bullets.numbering_presentationnumfrmt_ArabicParenR,
      bullets.numbering_presentationnumfrmt_ArabicParenBoth,
    ],
  ],
  a: [
    formats.LowerLetter,
    [
      bullets.numbering_presentationnumfrmt_AlphaLcPeriod,
      bullets.numbering_presentationnumfrmt_AlphaLcParenR,
      bullets.numbering_presentationnumfrmt_AlphaLcParenBoth,
    ],
  ],
  A: [
    formats.UpperLetter,
    [
      bullets.numbering_presentationnumfrmt_AlphaUcPeriod,
      bullets.numbering_presentationnumfrmt_AlphaUcParenR,
      bullets.numbering_presentationnumfrmt_AlphaUcParenBoth,
    ],
  ],
  i: [
    formats.LowerRoman,
    [
      bullets.numbering_presentationnumfrmt_RomanLcPeriod,
      bullets.numbering_presentationnumfrmt_RomanLcParenR,
      bullets.numbering_presentationnumfrmt_RomanLcParenBoth,
    ],
  ],
  I: [
    formats.UpperRoman,
    [
      bullets.numbering_presentationnumfrmt_RomanUcPeriod,
      bullets.numbering_presentationnumfrmt_RomanUcParenR,
      bullets.numbering_presentationnumfrmt_RomanUcParenBoth,
    ],
  ],
};

interface Marker {
  format: number;
  /** The label as files write it: `%1.` */
  label: string;
  onSlides: number;
}

/** A letter with a period may be somebody's initial. */
const initial = /^a\.$/i;

function parseMarker(text: string): Marker | null {
  if (initial.test(text)) return null;
  const [, open, number = '', close] = /^(\(?)([1aAiI])([.)])$/.exec(text) ?? [];
  const first = firstNumbers[number];
  if (!first || (open && close !== ')')) return null;
  const form = open ? 2 : close === ')' ? 1 : 0;
  return { format: first[0], label: `${open}%1${close}`, onSlides: first[1][form]! };
}

/** The level of a list with the bullet that a marker stands for. */
export function private_GetSuitableBulletedLvlForAutoCorrect(text: string): CNumberingLvl | null {
  const bullet = documentBullets[text];
  if (!bullet) return null;
  const textPr = new CTextPr();
  textPr.RFonts.SetAll(bullet[1], -1);
  const level = new CNumberingLvl();
  level.InitDefault(0, lists.Bullet);
  level.SetByType(kinds.Bullet, 0, bullet[0], textPr);
  return level;
}

function getNumberedLevel(text: string): CNumberingLvl | null {
  const marker = parseMarker(text);
  if (!marker) return null;
  const level = new CNumberingLvl();
  level.InitDefault(0, lists.Numbered);
  level.SetByFormat(0, marker.format, marker.label);
  return level;
}

const paragraphBefore = (paragraph: Paragraph): Paragraph | null => {
  const element = paragraph.Get_DocumentPrev();
  return element?.IsParagraph() ? (element as unknown as Paragraph) : null;
};

/** How many paragraphs may stand between lines with the same sign: those of deaths between births, for example. */
const farthestSign = 5;

/** Whether a sign is text not far above, as the one for a birth: "* 3.4.1832". Those below it are meant alike. */
function isSignAbove(paragraph: Paragraph, sign: string): boolean {
  let previous = paragraphBefore(paragraph);
  for (let left = farthestSign; previous && left > 0; left--, previous = paragraphBefore(previous)) {
    if (previous.GetNumPr()?.IsValid()) return false;
    if (previous.GetText({ Numbering: false }).startsWith(`${sign} `)) return true;
  }
  return false;
}

/** The list above whose next number a text is. */
function findContinued(document: CDocument, paragraph: Paragraph, text: string): NumPr | null {
  let previous = paragraphBefore(paragraph);
  for (let left = farthest; previous && left > 0; left--, previous = paragraphBefore(previous)) {
    const numPr = previous.GetNumPr();
    const num = numPr?.IsValid() ? document.GetNumbering().GetNum(numPr.NumId!) : null;
    const values = num && document.getListValues(previous);
    if (!num || !values) continue;
    const index = numPr!.Lvl ?? 0;
    const next = values.slice(0, index + 1);
    next[index] = (next[index] ?? 0) + 1;
    return num.GetLvl(index)?.IsNumbered() && num.GetText(index, next) === text ? new NumPr(numPr!.NumId, index) : null;
  }
  return null;
}

/** How the list that suits a marker is found or made: within the step that uses it. */
function private_GetSuitableNumPr(document: CDocument, paragraph: Paragraph, text: string): (() => NumPr) | null {
  const continued = document.IsAutomaticNumberedLists() ? findContinued(document, paragraph, text) : null;
  if (continued) return () => continued;
  const bulleted = document.IsAutomaticBulletedLists() ? private_GetSuitableBulletedLvlForAutoCorrect(text) : null;
  const level = bulleted ?? (document.IsAutomaticNumberedLists() ? getNumberedLevel(text) : null);
  if (!level) return null;
  // Bullets right below others like them are one list.
  const above = bulleted && paragraphBefore(paragraph)?.GetNumPr();
  const isSame =
    above?.IsValid() &&
    document
      .GetNumbering()
      .GetNum(above.NumId!)
      ?.GetLvl(above.Lvl ?? 0)
      ?.IsSimilar(level);
  if (above && isSame) return () => new NumPr(above.NumId, above.Lvl ?? 0);
  return () => {
    const num = document.GetNumbering().CreateNum();
    num.CreateDefault(bulleted ? lists.Bullet : lists.Numbered);
    num.SetLvl(level, 0);
    return new NumPr(num.Id, 0);
  };
}

/** The bullet or the number that a marker on a slide stands for. */
function getSlideBullet(document: CDocument, paragraph: Paragraph, text: string): CBullet | null {
  const bullet = document.IsAutomaticBulletedLists() ? slideBullets[text] : undefined;
  if (bullet) return createBullet(bullets.numbering_presentationnumfrmt_Char, ...bullet);
  if (!document.IsAutomaticNumberedLists()) return null;
  const marker = parseMarker(text);
  if (marker) return createBullet(marker.onSlides);
  // The next number of the paragraphs right above.
  const above = paragraphBefore(paragraph)?.Get_PresentationNumbering();
  const [, open = '', number = '', close = ''] = /^(\(?)(\d+)([.)])$/.exec(text) ?? [];
  const like = parseMarker(`${open}1${close}`);
  const isNext = above?.m_nType === like?.onSlides && (above?.m_nNum ?? 0) + 1 === Number(number);
  return like && isNext ? createBullet(like.onSlides) : null;
}

/** Makes a list item of a paragraph that begins with a marker and a blank; these go. */
export function startList(
  document: CDocument,
  paragraph: Paragraph,
  text: string,
  signs: readonly CRunElementBase[],
): boolean {
  if (documentBullets[text] && isSignAbove(paragraph, text)) return false;
  const apply = paragraph.bFromDocument
    ? listInDocument(document, paragraph, text)
    : listOnSlide(document, paragraph, text);
  if (!apply) return false;
  const start = (): void => {
    replaceSigns(paragraph, signs, []);
    apply();
  };
  const data = { Type: /\w/.test(text) ? 'number' : 'bullet' };
  document.whenFontsCame([(documentBullets[text] ?? [])[1]], () =>
    document.edit(historydescription_Document_AutomaticListAsType, start, data),
  );
  return true;
}

/** How a paragraph is no list item any more, and stands where it did before; null where it is none. */
export function leaveList(document: CDocument, paragraph: Paragraph, indents: Indents): (() => void) | null {
  const { bFromDocument: isInText } = paragraph;
  if (isInText ? !paragraph.GetNumPr()?.IsValid() : !isInSlideList(paragraph)) return null;
  return () => {
    if (isInText) paragraph.RemoveNumPr();
    else (document as CPresentation).SetBullet(createBullet(bullets.numbering_presentationnumfrmt_None));
    paragraph.Set_Ind(indents, true);
  };
}

function listInDocument(document: CDocument, paragraph: Paragraph, text: string): (() => void) | null {
  const getNumPr = paragraph.GetNumPr()?.IsValid() ? null : private_GetSuitableNumPr(document, paragraph, text);
  if (!getNumPr) return null;
  return () => {
    const { NumId, Lvl } = getNumPr();
    paragraph.ApplyNumPr(NumId!, Lvl ?? 0);
  };
}

const isInSlideList = (paragraph: Paragraph): boolean => paragraph.Get_PresentationNumbering()?.IsNone() === false;

function listOnSlide(document: CDocument, paragraph: Paragraph, text: string): (() => void) | null {
  const bullet = isInSlideList(paragraph) ? null : getSlideBullet(document, paragraph, text);
  return bullet && (() => (document as CPresentation).SetBullet(bullet));
}
