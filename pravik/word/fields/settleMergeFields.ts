import { para_InstrText } from '../../common/base/codes/paraItems.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { isCondition } from './conditions.ts';
import { asksRecipient } from './mergeCodes.ts';
import { type ParaFieldChar, ParaInstrText } from './ParaFieldChar.ts';

/** A field that has begun and not ended yet. */
interface OpenField {
  line: string;
  isInCode: boolean;
  /** A merge field stands in its code. */
  asksRecipient: boolean;
  /** Its characters and its code. */
  readonly frame: CRunElementBase[];
  readonly value: CRunElementBase[];
}

/** How many pages a letter has nobody can tell once others stand around it. */
const countsLetter = (line: string): boolean => /^\s*NUMPAGES\b/i.test(line);

/** Whether each field that begins in a paragraph ends there, too. */
function hasWholeFields(paragraph: Paragraph): boolean {
  let open = 0;
  paragraph.CheckRunContent(({ Content }) => {
    for (const element of Content)
      if (element.IsFieldChar())
        open += Number((element as ParaFieldChar).IsBegin()) - Number((element as ParaFieldChar).IsEnd());
    return false;
  });
  return open === 0;
}

/** Whether a paragraph does something without a word in it: it ends a text or a section, begins a page, or keeps tables apart. */
function isNeeded(paragraph: Paragraph, { Content: blocks }: CDocumentContentBase): boolean {
  const [before, next] = [blocks[paragraph.Index - 1], blocks[paragraph.Index + 1]];
  if (!next || paragraph.Get_SectionPr() || (before?.IsTable() && next.IsTable())) return true;
  return paragraph.Get_CompiledPr2(false).ParaPr.PageBreakBefore === true;
}

/**
 * An address has no free line for what its recipient lacks: a paragraph in which merge fields alone stood, and showed nothing,
 * goes.
 */
export function dropIfBlank(paragraph: Paragraph): void {
  const text = paragraph.Parent as unknown as CDocumentContentBase | null;
  if (!paragraph.IsEmpty({ SkipComplexFields: true, SkipSpace: true }) || !hasWholeFields(paragraph)) return;
  if (!text || isNeeded(paragraph, text)) return;
  text.RemoveFromContent(paragraph.Index, 1);
}

/**
 * Letters hold what each recipient gets as plain text. Fields would ask for the recipients again wherever somebody brings
 * them up to date, or prints. The letters may not have been laid out yet.
 */
export function settleMergeFields(paragraphs: readonly Paragraph[]): void {
  const open: OpenField[] = [];
  const dropped = new Set<CRunElementBase>();
  /** Where merge fields began that stood in the text itself. */
  const begins = new Set<CRunElementBase>();
  /** What merge fields show in the code of others is a part of that. */
  const code = new Set<CRunElementBase>();
  const end = (field: OpenField): void => {
    const isCount = countsLetter(field.line);
    if (!isCount && !asksRecipient(field.line) && !(field.asksRecipient && isCondition(field.line))) return;
    for (const element of field.frame) dropped.add(element);
    const outer = open.filter(({ isInCode }) => isInCode);
    if (!outer.length && asksRecipient(field.line)) begins.add(field.frame[0]!);
    for (const one of outer) one.asksRecipient ||= !isCount;
    if (outer.length) for (const element of field.value) code.add(element);
  };
  const read = (element: CRunElementBase): void => {
    const char = element.IsFieldChar() ? (element as ParaFieldChar) : null;
    if (char?.IsBegin()) open.push({ line: '', isInCode: true, asksRecipient: false, frame: [], value: [] });
    const field = open.at(-1);
    if (!field) return;
    if (char?.IsSeparate()) field.isInCode = false;
    for (const one of open) if (one.isInCode || (one === field && char)) one.frame.push(element);
    if (!char && !field.isInCode) field.value.push(element);
    if (element.Type === para_InstrText && field.isInCode) field.line += String.fromCodePoint(element.GetCodePoint());
    if (char?.IsEnd()) end(open.pop()!);
  };
  for (const paragraph of paragraphs)
    paragraph.CheckRunContent(({ Content }) => {
      Content.forEach(read);
      return false;
    });
  if (dropped.size === 0) return;
  for (const paragraph of paragraphs) {
    let hadField = false;
    paragraph.CheckRunContent((run) => {
      for (let at = run.Content.length - 1; at >= 0; at--) {
        const element = run.Content[at]!;
        hadField ||= begins.has(element);
        if (dropped.has(element)) run.RemoveFromContent(at, 1, true);
        else if (code.has(element) && (element.IsText() || element.IsSpace()))
          run.replaceElements(at, [new ParaInstrText(element.GetCodePoint())]);
      }
      return false;
    });
    if (hadField) dropIfBlank(paragraph);
  }
}
