import {
  c_oKweNumberingFormat as formats,
  c_oKweNumberingLevel as kinds,
  c_oKweNumberingSuff as suffixes,
} from '../../../common/base/codes/numberingFormats.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { CComment } from '../../../word/annotations/CComment.ts';
import { CCommentData } from '../../../word/annotations/CCommentData.ts';
import { ParaComment } from '../../../word/annotations/ParaComment.ts';
import { CFootEndnote } from '../../../word/notes/CFootEndnote.ts';
import type { CNum } from '../../../word/numbering/CNum.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import { CRunSpace } from '../../../word/run/elements/CRunSpace.ts';
import {
  CRunEndnoteRef,
  CRunEndnoteReference,
  CRunFootnoteRef,
  CRunFootnoteReference,
} from '../../../word/run/elements/noteReferences.ts';
import type { PasteProcessor } from '../PasteProcessor.ts';
import { ownCss, valueToMm } from './cssValues.ts';
import { blanks, type NodePlace } from './htmlText.ts';
import { plainLevelText } from './msoStyles.ts';

// What office programs add to HTML: lists that are paragraphs with a label, notes and comments below the text.

/** A comment by its number. */
export interface MsoComment {
  text: string;
  /** The name of who wrote it; the mark in the text has the initials alone. */
  author: string;
  /** The comment in the text, once that has begun, and where it ends so far. */
  id?: string;
  end?: ParaComment;
}

const levelCount = 9;

const numberFormats: Readonly<Record<string, number | undefined>> = {
  'alpha-lower': formats.LowerLetter,
  'alpha-upper': formats.UpperLetter,
  'roman-lower': formats.LowerRoman,
  'roman-upper': formats.UpperRoman,
  'arabic-leading-zero': formats.DecimalZero,
};

const suffixOf: Readonly<Record<string, number | undefined>> = { space: suffixes.Space, none: suffixes.None };

const blank = /[ \u00a0\u2009]/gu;
const textNode = 3;
const commentNode = 8;

/** Letters of symbol fonts are written from here on. */
const privateUse = 0xf000;

/** The element with the label that readers without lists see. */
export function _getMsoListIgnore(element: Element): Element | undefined {
  for (const child of element.children) {
    if (ownCss(child)['mso-list'] === 'Ignore') return child;
    if (child.firstElementChild) return _getMsoListIgnore(child);
  }
  return undefined;
}

export function _getMsoListSymbol(element: Element): string | null {
  return _getMsoListIgnore(element)?.textContent?.replace(blank, '').trim() || null;
}

const mostItems = 1000;

/** A part of a list, or one that goes on behind other text, begins with the number that its first label shows. */
function keepFirstNumber(num: CNum, label: string | null): void {
  if (!label || !num.GetLvl(0)?.IsNumbered()) return;
  const numbers = Array.from({ length: mostItems }, (_, index) => (index + 1) % mostItems);
  const first = numbers.find((number) => num.GetText(0, [number]).replace(blank, '') === label);
  if (first !== undefined) num.SetLvlStart(0, first);
}

/** The text of a paragraph of a comment, without its mark and what only some readers are meant to see. */
export function _getMsoCommentText(element: Element): string {
  let text = '';
  let isSkipping = false;
  const isMark = element.getAttribute('style') === 'mso-special-character:comment';
  for (const node of element.childNodes) {
    const value = node.nodeValue ?? '';
    if (node.nodeType === commentNode) {
      if (value === '[if !supportAnnotations]') isSkipping = true;
      else if (value === '[endif]') isSkipping = false;
    } else if (isSkipping) continue;
    else if (node.nodeType === textNode) {
      if (!(isMark && value === '\u00a0')) text += value;
    } else if (node.nodeType === 1) text += _getMsoCommentText(node as Element);
  }
  return text;
}

export const htmlMso = methodsOf<PasteProcessor>()({
  /** Handles what means something to office programs only; true when the node is done. */
  readMsoElement(node: HTMLElement, place: NodePlace): boolean {
    const own = ownCss(node);
    if (own['mso-list'] === 'Ignore' || own['mso-hide'] === 'all') return true;
    if (own['mso-special-character'] === 'comment' || own['mso-element'] === 'comment-list') return true;
    if (own['mso-element'] === 'comment' || /^(?:MsoCommentReference|msocomanchor)$/.test(node.className)) return true;
    if (/^WordSection\d+$/.test(node.className)) this.curMsoSection = node.className;
    if (own['mso-break-type'] === 'section-break') {
      this.endMsoSection(node);
      return true;
    }
    if (/^w:sdt$/i.test(node.nodeName)) return this.readControl(node, place);
    const reference = own['mso-comment-reference'];
    if (reference !== undefined) return this.readCommentedText(node, reference, place);
    // The bodies of notes are read where the text refers to them.
    return /^(?:footnote|endnote)(?:-list)?$/.test(own['mso-element'] ?? '') || /^(?:ftn|edn)\d+$/.test(node.id);
  },

  /** The style that a class stands for, by the name that people see. */
  msoStyleOf(block: Element): string | null {
    const [name] = block.classList;
    const rule = name ? this.msoStyles?.find(`${block.nodeName.toLowerCase()}.${name}`) : null;
    const style = rule?.['mso-style-name']?.replace(/^"|"$/g, '').split('\\,')[0];
    return style || (name && this._findMsoStyleFromMsoHeadStyle(name) ? name : null);
  },

  /** The properties of the style of this name. */
  _findMsoStyleFromMsoHeadStyle(name: string): Record<string, string> | null {
    let found: Record<string, string> | null = null;
    for (const text of this.aMsoHeadStylesStr) {
      const start = text.indexOf(`mso-style-name:${name}`);
      if (start < 0) continue;
      found ??= {};
      const rule = text
        .slice(start)
        .split('}')[0]!
        .replace(/[\n\t]/g, '');
      for (const piece of rule.split(';')) {
        const at = piece.indexOf(':');
        if (at > 0) found[piece.slice(0, at)] = piece.slice(at + 1);
      }
    }
    return found;
  },

  // Lists

  joinMsoList(paragraph: Paragraph, block: HTMLElement | null, place: NodePlace): boolean {
    const [, name, level, list] = /^(l\d+)\s+level(\d+)\s+(\S+)/.exec(place.css['mso-list'] ?? '') ?? [];
    if (!block || !name || !level) return false;
    const index = Math.min(Number(level), levelCount) - 1;
    const key = `${name} ${list}`;
    let num = this.msoLists.get(key);
    if (!num) {
      num = this.numbering.CreateNum();
      this.msoLists.set(key, num);
      for (let at = 0; at < levelCount; at++) this._tryGenerateNumberingFromMsoStyle(num, name, at, block);
      if (index === 0) keepFirstNumber(num, _getMsoListSymbol(block));
    }
    this.joinLevel(paragraph, num, index, place);
    return true;
  },

  /** Makes a level as the style sheet describes it; without a description, as its label looks. */
  _tryGenerateNumberingFromMsoStyle(num: CNum, list: string, index: number, block: Element): void {
    const rule = this.msoStyles?.find(`@list ${list}:level${index + 1}`) ?? {};
    const symbol = _getMsoListSymbol(block);
    const isBullet =
      rule['mso-level-number-format'] === 'bullet' || (!Object.keys(rule).length && !/[\da-z]/i.test(symbol ?? '1'));
    const written = rule['mso-level-text'];
    const text = plainLevelText(written ?? '');
    if (isBullet) {
      const letter = text.codePointAt(0) ?? symbol?.codePointAt(0) ?? 0xb7;
      const textPr = new CTextPr();
      textPr.RFonts.SetAll(rule['font-family']?.split(',')[0]?.replace(/["']/g, '').trim() || 'Symbol');
      num.SetLvlByType(
        index,
        kinds.Bullet,
        String.fromCodePoint(letter >= privateUse ? letter & 0xff : letter),
        textPr,
      );
    } else {
      const format = numberFormats[rule['mso-level-number-format'] ?? ''] ?? formats.Decimal;
      num.SetLvlByFormat(index, format, written === undefined ? `%${index + 1}.` : text);
    }
    const suffix = suffixOf[rule['mso-level-suffix'] ?? ''];
    if (suffix !== undefined) num.SetLvlSuff(index, suffix);
    const start = Number(rule['mso-level-start-at']);
    if (start >= 0) num.SetLvlStart(index, start);
    const left = valueToMm(rule['margin-left']);
    const first = valueToMm(rule['text-indent']);
    const level = num.GetLvl(index)?.Copy();
    if (!level || left === undefined) return;
    level.ParaPr.Ind.Left = left;
    if (first !== undefined) level.ParaPr.Ind.FirstLine = first;
    num.SetLvl(level, index);
  },

  // Notes

  readNoteReference(link: HTMLAnchorElement, place: NodePlace): boolean {
    const [, isBack, kind, number] =
      /^#_(?=(ftnref|ednref)?)(ftn|edn)(?:ref)?(\d+)$/.exec(link.getAttribute('href') ?? '') ?? [];
    // The mark in the note's own text leads back.
    if (isBack) return true;
    const body = kind ? link.ownerDocument.getElementById(`${kind}${number}`) : null;
    if (!body || this.isPresentation) return false;
    const { oLogicDocument: document } = this;
    const isEndnote = kind === 'edn';
    const note = new CFootEndnote(isEndnote ? document.Endnotes : document.Footnotes);
    const blocks = this.readInto(note, () => this.readChildren(body, { css: {} }));
    const first = blocks[0]?.GetFirstParagraph();
    if (first) {
      const mark = first.createRun();
      const style = document.Styles?.GetDefaultFootnoteReference();
      if (style) mark.Pr.RStyle = style;
      mark.AddToContent(0, isEndnote ? new CRunEndnoteRef(note) : new CRunFootnoteRef(note));
      mark.AddToContent(1, new CRunSpace());
      first.AddToContent(0, mark);
    }
    note.TakeContent(blocks as never[]);
    this._Decide_AddParagraph(link.parentElement ?? link, place);
    const textPr = new CTextPr();
    textPr.RStyle = document.Styles?.GetDefaultFootnoteReference() ?? undefined;
    this._Set_Run_Pr(textPr);
    this._AddToParagraph(isEndnote ? new CRunEndnoteReference(note) : new CRunFootnoteReference(note));
    this.oCurRun = null;
    this.isBehindBlank = false;
    return true;
  },

  // Comments

  _parseMsoElementComment(element: Element): void {
    const body = element.querySelector('.MsoCommentText')?.parentElement;
    const at = body?.id.indexOf('_com_') ?? -1;
    if (!body || at < 0) return;
    // Lines of the HTML end in place of blanks.
    const text = Array.from(body.querySelectorAll('.MsoCommentText'), (paragraph) =>
      _getMsoCommentText(paragraph).replace(blanks, ' ').trim(),
    ).join('\n');
    const named = element.querySelector('[style*="mso-comment-author"]');
    const author = (named && ownCss(named)['mso-comment-author'])?.replaceAll('"', '') ?? '';
    this.msoComments[body.id.slice(at + '_com_'.length)] = { text, author };
  },

  /** The text that a comment is about stands between two marks. Each of its paragraphs is told alone. */
  readCommentedText(node: HTMLElement, reference: string, place: NodePlace): boolean {
    const number = reference.split('_').at(-1)!;
    const known = this.msoComments[number];
    if (!known || this.isPresentation) return false;
    this._Decide_AddParagraph(node.parentElement ?? node, place);
    known.id ??= this.beginComment(known, reference);
    this.readChildren(node, place);
    known.end?.Parent?.RemoveFromContent(known.end.GetPosInParent(), 1);
    known.end = new ParaComment(false, known.id);
    this.addMark(known.end);
    return true;
  },

  beginComment({ text, author }: MsoComment, reference: string): string {
    const data = new CCommentData();
    data.m_sText = text;
    data.m_sUserName = author || reference.split('_')[0]!;
    const comment = new CComment(this.comments, data);
    this.comments.Add(comment);
    this.addMark(new ParaComment(true, comment.Id));
    return comment.Id;
  },

  addMark(mark: ParaComment): void {
    this.oCurRun = null;
    this.curLink = null;
    this._CommitElemToParagraph(mark);
  },
});
