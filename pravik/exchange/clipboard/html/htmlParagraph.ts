import {
  align_Center,
  align_Justify,
  align_Right,
  linerule_AtLeast,
  linerule_Auto,
  linerule_Exact,
} from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import type { PasteProcessor } from '../PasteProcessor.ts';
import { _ParseColor, valueToMm } from './cssValues.ts';
import type { NodePlace } from './htmlText.ts';

/** Wider margins centre a part of a web page: they are no indents. */
const widestIndent = 100;
/** Single spacing of style sheets, where a line is as high as its letters, against that of documents. */
const singleSpacing = 1.2;

const sides = [
  ['left', 'Left'],
  ['top', 'Top'],
  ['right', 'Right'],
  ['bottom', 'Bottom'],
] as const;

/** How blocks of HTML look as paragraphs. */
export const htmlParagraph = methodsOf<PasteProcessor>()({
  /** The block that a node stands in; none for text that stands free in the page. */
  blockOf(node: Element): HTMLElement | null {
    let block: Element | null = node;
    while (block && !this._IsBlockElem(block)) block = block.parentElement;
    return block && !/^(?:body|td|th)$/i.test(block.nodeName) ? (block as HTMLElement) : null;
  },

  applyParagraphLook(paragraph: Paragraph, node: Element, place: NodePlace): void {
    const block = this.blockOf(node);
    const computed = this._getComputedStyle(block ?? node);
    if (!computed) return;
    const { Pr } = paragraph;
    const isInList = this.joinList(paragraph, place) || this.joinMsoList(paragraph, block, place);
    this.applyAlignment(paragraph, block ?? node, computed);
    if (computed.direction === 'rtl') Pr.Bidi = true;
    if (!block) {
      if (node.closest('td, th')) this.leaveNoSpace(paragraph);
      return;
    }
    this.applyNamedStyle(paragraph, block);
    const before = valueToMm(computed.marginTop);
    const after = valueToMm(computed.marginBottom);
    const isHeading = Pr.PStyle !== undefined && !this.hasStyleSheets;
    if (!isHeading && before !== undefined && before >= 0) Pr.Spacing.Before = before;
    if (!isHeading && after !== undefined && after >= 0) Pr.Spacing.After = after;
    this.applyLineHeight(paragraph, block);
    if (!isInList) this.applyIndents(paragraph, block, computed);
    if (this.isPresentation) return;
    const ground = _ParseColor(this._getStyle(block, computed, 'background-color'));
    if (ground && !(ground.r === 255 && ground.g === 255 && ground.b === 255)) Pr.Shd = this.shadeOf(ground);
    for (const [side, capital] of sides) {
      const border = this._ExecuteBorder(computed, block, side, capital);
      if (border && !border.IsNone()) Pr.Brd[capital] = border;
    }
  },

  /** Text that stands in a cell without a block of its own has nothing around it, whatever the document's texts have. */
  leaveNoSpace({ Pr }: Paragraph): void {
    Object.assign(Pr.Spacing, { Before: 0, After: 0 });
  },

  applyAlignment(paragraph: Paragraph, node: Element, computed: CSSStyleDeclaration): void {
    const attribute = (node as HTMLElement).style?.textAlign ? null : node.getAttribute('align');
    const value = attribute ?? computed.textAlign;
    const isRtl = computed.direction === 'rtl';
    const isAtRight = value.includes('right') || value === (isRtl ? 'start' : 'end');
    if (value.includes('center')) paragraph.Pr.Jc = align_Center;
    else if (value.includes('justify')) paragraph.Pr.Jc = align_Justify;
    // In documents, text that runs from right to left has its start on the right.
    else if (isAtRight !== (isRtl && !this.isPresentation)) paragraph.Pr.Jc = align_Right;
  },

  /** Headings look as those of this document do, and so do paragraphs in styles that both have. */
  applyNamedStyle(paragraph: Paragraph, block: Element): void {
    const { Styles: styles } = this.oLogicDocument;
    if (!styles || this.isPresentation) return;
    const level = /^h([1-6])$/i.exec(block.nodeName)?.[1];
    const name = level ? null : this.msoStyleOf(block);
    const style = level ? styles.GetDefaultHeading(Number(level) - 1) : name && styles.GetStyleIdByName(name);
    if (style && style !== styles.GetDefaultParagraph()) paragraph.Pr.PStyle = style;
  },

  /** Only what the block itself says counts: browsers have lines of other heights than documents. */
  applyLineHeight(paragraph: Paragraph, block: HTMLElement): void {
    const { Spacing } = paragraph.Pr;
    const value = block.style.lineHeight;
    const number = Number.parseFloat(value);
    if (!(number > 0)) return;
    const height = valueToMm(value);
    const rule = /mso-line-height-rule:\s*exactly/i.test(block.getAttribute('style') ?? '');
    if (height !== undefined) {
      Spacing.Line = height;
      Spacing.LineRule = rule ? linerule_Exact : linerule_AtLeast;
    } else if (value.endsWith('%') || /^[\d.]+$/.test(value)) {
      Spacing.Line = value.endsWith('%') ? number / 100 : Math.max(1, number / singleSpacing);
      Spacing.LineRule = linerule_Auto;
    }
  },

  applyIndents(paragraph: Paragraph, block: HTMLElement, computed: CSSStyleDeclaration): void {
    const { Ind } = paragraph.Pr;
    const outer = block.parentElement?.closest('blockquote');
    const quote = outer ? valueToMm(this._getComputedStyle(outer)?.marginLeft) : 0;
    const margins = [computed.marginLeft, computed.marginRight].map((margin) => valueToMm(margin) ?? 0);
    // The left indent is where lines begin.
    const [start, right] = (computed.direction === 'rtl' ? margins.reverse() : margins) as [number, number];
    const left = start + (quote ?? 0);
    const first = valueToMm(computed.textIndent) ?? 0;
    if (left !== 0 && Math.abs(left) < widestIndent) Ind.Left = left;
    if (right > 0 && right < widestIndent) Ind.Right = right;
    if (first !== 0 && Math.abs(first) < widestIndent) Ind.FirstLine = first;
  },
});
