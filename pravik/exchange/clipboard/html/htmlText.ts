/*
 * Walks the nodes of the HTML in order and writes paragraphs, runs, links, breaks and tabs into
 * aContent. Block elements end the open paragraph before and after their content; text and other
 * inline content opens one when there is none. Letters and other elements pass through the same
 * steps: the paragraph is ensured, the look is compared with that of the open run, and the element
 * is added, in a new run if need be. The state between calls is oCurPar, oCurRun, oCur_rPr,
 * curLink and isBehindBlank, the last of which decides whether the next blank is dropped.
 * addedCount grows with what is added, so that a block can tell whether it was empty.
 */
import { break_Column, break_Line, break_Page } from '../../../common/base/codes/paraItems.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { getQuotes, marksAround, quotesOf } from '../../../common/language/quotes.ts';
import { ParaHyperlink } from '../../../word/fields/ParaHyperlink.ts';
import type { CParagraphContentBase } from '../../../word/paragraph/items/CParagraphContentBase.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import { CRunBreak } from '../../../word/run/elements/CRunBreak.ts';
import { CRunTab } from '../../../word/run/elements/CRunTab.ts';
import type { ParaRun } from '../../../word/run/ParaRun.ts';
import { createTextElement } from '../../../word/run/runContent.ts';
import { g_clipboardBase } from '../g_clipboardBase.ts';
import type { PasteProcessor } from '../PasteProcessor.ts';
import { _parseCss, type CssProperties, ownCss } from './cssValues.ts';
import type { ListPlace } from './htmlLists.ts';
import { checkBlockNext, isBlockName } from './htmlNodes.ts';

/** Runs are no longer than this, so that edits and layout of one stay cheap. */
export const c_dMaxParaRunContentLength = 256;

/** What holds for a node by those around it. */
export interface NodePlace extends ListPlace {
  /**
   * The style attributes of the elements around the node and of its own, later ones winning.
   * readElement copies it for each element, so that siblings do not see each other's.
   */
  css: CssProperties;
}

/** Nothing of these is text of the page. */
const skipped =
  /^(?:script|style|head|title|meta|link|template|noscript|iframe|object|embed|select|textarea|audio|video|canvas|svg|xml)$/i;

/** Elements that are a line even when nothing stands in them. */
const lines = /^(?:p|h[1-6]|li|dt|dd)$/i;

/**
 * The no-break space is left out on purpose, which \s would include: it must not collapse.
 */
export const blanks = /[ \t\r\n\f]+/g;
const noBreakSpace = 0xa0;

const elementNode = 1;
const textNode = 3;
const commentNode = 8;

/** Links that run something in the page are none. */
const safeAddress = /^(?:https?|ftp|mailto|tel|file|sip|xmpp):/i;

/** Browsers write so a blank that would get lost at the end of what is copied. */
const isKeptBlank = ({ data }: Text, { nodeName, attributes, className }: Element): boolean =>
  data === '\u00a0' && nodeName === 'SPAN' && (attributes.length === 0 || className === 'Apple-converted-space');

/** Walks through the nodes of pasted HTML and makes paragraphs of them. */
export const htmlText = methodsOf<PasteProcessor>()({
  _IsBlockElem(node: Element): boolean {
    // The name decides first, so the test of the position below concerns just those elements that
    // are blocks by their style.
    if (isBlockName(node.nodeName)) return true;
    const { display = '', position = '' } = this._getComputedStyle(node) ?? {};
    // What has left the lines is a block for the browser alone.
    if (/^(?:absolute|fixed)$/.test(position)) return false;
    return /^(?:block|flex|grid|flow-root|list-item|table)$/.test(display);
  },

  _Execute(node: Node, place: NodePlace): void {
    if (node.nodeType === textNode) this.readText(node as Text, place);
    else if (node.nodeType === commentNode) this.readMathComment(node as Comment);
    else if (node.nodeType === elementNode) this.readElement(node as HTMLElement, place);
  },

  readChildren(node: Node, place: NodePlace): void {
    // childNodes is a live list; the copy keeps the walk steady if reading moves or removes nodes.
    for (const child of Array.from(node.childNodes)) this._Execute(child, place);
  },

  readElement(node: HTMLElement, outer: NodePlace): void {
    const name = node.nodeName.toLowerCase();
    const computed = this._getComputedStyle(node);
    if (skipped.test(name) || computed?.display === 'none') return;
    // A fresh copy, because the next line writes the node's own style into it and the outer one
    // still serves the siblings.
    const place: NodePlace = { ...outer, css: { ...outer.css } };
    _parseCss(node.getAttribute('style'), place.css);
    if (this.readMsoElement(node, place) || this._checkSkipMath(node)) return;
    // The first reader that answers true has dealt with the node and its content. One that answers
    // false may still have added something, as readBreak does for a page break before a block.
    if (this.readBreak(node, place) || this.readTabs(node, place) || this.readLabel(node, place)) return;
    if (name === 'img') this.readPicture(node as HTMLImageElement, place);
    else if (name === 'math') this.readMathML(node);
    else if (name === 'table') this.readTable(node as HTMLTableElement);
    else if (name === 'hr') this.readRule();
    else if (name === 'a') this.readLink(node as HTMLAnchorElement, place);
    else if (name === 'q') this.readQuote(node, place);
    else if (!this._IsBlockElem(node)) this.readChildren(node, place);
    else this.readBlock(node, this.enterList(node, place));
  },

  readQuote(node: HTMLElement, place: NodePlace): void {
    // The nearest lang attribute decides on the marks, or else the language of the text at the
    // cursor.
    const written = node.closest('[lang]')?.getAttribute('lang');
    const language = this.oLogicDocument.GetCurrentParagraph(true)?.GetCalculatedTextPr()?.Lang.Val;
    const quotes = written ? quotesOf(written) : getQuotes(language ?? 0);
    // A quote within a quote gets the inner marks. Browsers draw the marks by style, so they are
    // not in the node's text and have to be added here.
    const isInner = Boolean(node.parentElement?.closest('q'));
    const [before, behind] = marksAround(node.textContent ?? '', isInner, quotes);
    this.addText(before, node, place);
    this.readChildren(node, place);
    this.addText(behind, node, place);
  },

  /** A block begins a paragraph, and what follows it another one. */
  readBlock(node: HTMLElement, place: NodePlace): void {
    // Taken before reading, to see afterwards whether the block has added anything.
    const { addedCount, aContent } = this;
    const { length } = aContent;
    this.endParagraph();
    this.readChildren(node, place);
    const isLine = lines.test(node.nodeName) || node.querySelector('br') !== null;
    // An empty element that the browser shows with some height is an empty line; one without
    // height leaves nothing.
    if (addedCount === this.addedCount && isLine && node.offsetHeight > 0) this._Execute_AddParagraph(node, place);
    this.endParagraph();
    // insertHtml asks this set whether the last block came from an element that was closed, and so
    // ends its line.
    if (aContent.length > length) this.closedBlocks.add(aContent.at(-1)!);
  },

  // Paragraphs

  endParagraph(): void {
    const { oCurPar: paragraph } = this;
    // Trimming must come before the fields are cleared: it looks at oCurRun and isBehindBlank.
    // Without an open paragraph this method just clears them.
    if (paragraph) this.trimParagraph(paragraph);
    paragraph?.markDirections();
    this.oCurPar = null;
    this.oCurRun = null;
    this.curLink = null;
    this.curControl = null;
    this.isBehindBlank = true;
  },

  /** The blank at an end says nothing, nor does the one that keeps an empty line open. */
  trimParagraph(paragraph: Paragraph): void {
    const { oCurRun: run } = this;
    this.applyMarkLook(paragraph, this.oCur_rPr);
    const last = run?.Content.at(-1);
    // "word " loses its last blank here. isBehindBlank is also true after a tab or a break, so the
    // element itself is asked, too.
    if (run && last && this.isBehindBlank && last.IsSpace()) run.RemoveFromContent(run.Content.length - 1, 1);
    const [only, end] = paragraph.Content;
    // Two items are one run and the paragraph's own end, so this goes on only for a paragraph with
    // a single run.
    if (paragraph.Content.length !== 2 || !only?.IsRun() || !end) return;
    const { Content } = only as ParaRun;
    const [element] = Content;
    // A paragraph with nothing but a no-break space becomes an empty one.
    if (Content.length === 1 && element?.IsText() && element.GetCodePoint() === noBreakSpace)
      (only as ParaRun).RemoveFromContent(0, 1);
  },

  /** The label of a list looks as the mark does, and an empty line is as high. */
  applyMarkLook(paragraph: Paragraph, { RFonts, FontSize, FontSizeCS }: CTextPr): void {
    if (this.bIsPlainText) return;
    const textPr = new CTextPr();
    textPr.Set_FromObject({ RFonts, FontSize, FontSizeCS });
    paragraph.setMarkTextPr(textPr);
  },

  _Decide_AddParagraph(node: Element, place: NodePlace): void {
    if (!this.oCurPar) this._Execute_AddParagraph(node, place);
  },

  _Execute_AddParagraph(node: Element, place: NodePlace): void {
    const paragraph = this.owner.createParagraph();
    this.aContent.push(paragraph);
    this.addedCount++;
    this.oCurPar = paragraph;
    this.oCurRun = null;
    // The link element belongs to the paragraph before. openLink stays, so that a link over
    // several paragraphs gets an element in each one that has text.
    this.curLink = null;
    this.isBehindBlank = true;
    if (!this.bIsPlainText) this.applyParagraphLook(paragraph, node, place);
  },

  // Text

  readText(node: Text, place: NodePlace): void {
    const parent = node.parentElement;
    if (!parent || !node.data) return;
    // If the blank is all the text of its block, it holds an empty line open and goes on as a
    // no-break space.
    if (isKeptBlank(node, parent) && this.blockOf(parent)?.textContent !== node.data) {
      this.addText(' ', parent, place);
      // addText has just set this to true. Reset, it lets the blank survive at the end of the
      // paragraph and keeps a blank that follows.
      this.isBehindBlank = false;
      return;
    }
    const space = this._getComputedStyle(parent)?.whiteSpace ?? '';
    if (/^(?:pre|pre-wrap|break-spaces)$/.test(space)) {
      // "a\nb\n" gives a, b and an empty last line, which yields a, a break and b if nothing
      // follows the node.
      const [first, ...others] = node.data.replace(/\r\n?/g, '\n').split('\n');
      this.addText(first!, parent, place);
      for (const [index, line] of others.entries()) {
        // The last line break of such a block begins no line.
        const isEnd = line === '' && index === others.length - 1 && !node.nextSibling;
        if (!isEnd) this.addElementTo(new CRunBreak(break_Line), parent, place);
        this.addText(line, parent, place);
      }
      return;
    }
    const given = node.data.replace(blanks, ' ');
    // "one " and " two" in neighbouring nodes give a single blank, as in the browser.
    const text = this.isBehindBlank ? given.replace(/^ /, '') : given;
    // Office programs write several blanks so: none of them holds words together.
    const isSpaceRun = text.includes('\u00a0') && ownCss(parent)['mso-spacerun'] === 'yes';
    this.addText(isSpaceRun ? text.replaceAll('\u00a0', ' ') : text, parent, place);
  },

  addText(text: string, parent: Element, place: NodePlace): void {
    if (!text) return;
    this._Decide_AddParagraph(parent, place);
    this._commit_rPr(parent);
    // The loop goes by code points, so a character of two UTF-16 units stays whole. Control
    // characters other than the tab are left out.
    for (const letter of text) {
      const code = letter.codePointAt(0)!;
      if (code === 0x09) this._AddToParagraph(new CRunTab());
      else if (code >= 0x20) this._AddToParagraph(createTextElement(code)!);
    }
    this.isBehindBlank = text.endsWith(' ');
  },

  addElementTo(element: CRunElementBase, parent: Element, place: NodePlace): void {
    this._Decide_AddParagraph(parent, place);
    this._commit_rPr(parent);
    this._AddToParagraph(element);
    // A blank behind a break or a tab is dropped like one at the start of a line; behind a picture
    // it stays.
    this.isBehindBlank = element.IsBreak() || element.IsTab();
  },

  /** Text from here on looks like the node. */
  _commit_rPr(node: Element): void {
    if (this.bIsPlainText) return;
    const read = this._read_rPr(node);
    const textPr = this.isOfSheet && !g_clipboardBase.bSaveFormat ? this.lookInBox(read) : read;
    // The same look goes on in the open run. Without a run, the look has to be set even if it is
    // equal.
    if (this.oCurRun && textPr.Is_Equal(this.oCur_rPr)) return;
    this._Set_Run_Pr(textPr);
  },

  /** Text in a box of a sheet goes on as it is there: of its own look, it keeps what is stressed. */
  lookInBox({ Bold, Italic, Underline }: CTextPr): CTextPr {
    // Read once and then kept for the whole paste.
    this.placeLook ??= this.oLogicDocument.GetCurrentParagraph(true)?.GetDirectTextPr() ?? new CTextPr();
    // Unset values are copied as well, so text that is not bold in the source does not take over
    // bold from the place.
    return Object.assign(this.placeLook.Copy(), { Bold, Italic, Underline });
  },

  _Set_Run_Pr(textPr: CTextPr): void {
    // The next run is made by _AddToParagraph when there is something to put in, so a change of
    // look alone leaves no empty run.
    this.oCurRun = null;
    this.oCur_rPr = textPr;
  },

  _AddToParagraph(element: CRunElementBase): void {
    const { oCurPar: paragraph } = this;
    if (!paragraph) return;
    let { oCurRun: run } = this;
    // A text of 600 letters in one look becomes runs of 256, 256 and 88.
    if (!run || run.Content.length >= c_dMaxParaRunContentLength) {
      run = paragraph.createRun();
      // linkLook changes what it is given. The copy keeps oCur_rPr as it was read, or the
      // comparison in _commit_rPr would fail for each text of a link and split its runs.
      run.Pr = this.linkLook(this.oCur_rPr.Copy());
      this.oCurRun = run;
    }
    run.AddToContent(run.Content.length, element);
    this.addedCount++;
    // The run is put into the text with its first element; doing so again for later ones would
    // insert it several times.
    if (run.Content.length === 1) this._CommitRunToParagraph(run);
  },

  /** A run stands in the text as soon as there is something in it. */
  _CommitRunToParagraph(run: ParaRun): void {
    const { openLink, curControl: control } = this;
    // An open control takes the run before any link does.
    if (control) {
      control.AddToContent(control.Content.length, run);
      return;
    }
    // The link element is made with its first run, so a link without content leaves none.
    if (openLink && !this.curLink) {
      this.curLink = new ParaHyperlink();
      Object.assign(this.curLink, openLink);
      this._CommitElemToParagraph(this.curLink);
    }
    if (this.curLink) this.curLink.AddToContent(this.curLink.Content.length, run);
    else this._CommitElemToParagraph(run);
  },

  _CommitElemToParagraph(item: CParagraphContentBase): void {
    const { oCurPar: paragraph } = this;
    // The last item of a paragraph is its end, so new ones go in just before it.
    paragraph?.AddToContent(paragraph.Content.length - 1, item);
    this.addedCount++;
  },

  // Links

  readLink(node: HTMLAnchorElement, place: NodePlace): void {
    if (this.readNoteReference(node, place)) return;
    const href = node.getAttribute('href')?.trim() ?? '';
    // "#part" leads to a place in the text, with "part" as its anchor; a lone "#" does not count.
    const isInside = /^#\w/.test(href);
    const { openLink } = this;
    // A link within a link, or one with another kind of address, leaves its content as ordinary
    // text.
    if (openLink || !(isInside || safeAddress.test(href))) {
      this.readChildren(node, place);
      return;
    }
    this.openLink = {
      Value: isInside ? '' : href,
      Anchor: isInside ? href.slice(1) : '',
      ToolTip: node.getAttribute('title') ?? '',
    };
    // A run of the same look would otherwise go on, and the first words of the link would land in
    // the text before it. The same holds behind the link.
    this.oCurRun = null;
    this.curLink = null;
    if (this._IsBlockElem(node)) this.readBlock(node, place);
    else this.readChildren(node, place);
    this.openLink = null;
    this.oCurRun = null;
    this.curLink = null;
  },

  /** What browsers do to show a link, the document's style for links does here. */
  linkLook(textPr: CTextPr): CTextPr {
    if (!this.openLink || this.isPresentation) return textPr;
    const style = this.oLogicDocument.Styles?.GetDefaultHyperlink();
    if (!style) return textPr;
    textPr.RStyle = style;
    textPr.Underline = undefined;
    const { Color } = textPr;
    // The usual blue of browsers, 0, 0, 238, gives way to the colour of the style; a dark red,
    // 139, 0, 0, stays as the page's own choice.
    if (Color && Color.b > 150 && Color.r < 100) textPr.Color = undefined;
    return textPr;
  },

  // Breaks and tabs

  readBreak(node: HTMLElement, place: NodePlace): boolean {
    const isBreak = /^br$/i.test(node.nodeName);
    const isNewPage =
      /^(?:always|left|right)$/.test(node.style.pageBreakBefore || node.style.breakBefore || '') ||
      node.style.breakBefore === 'page';
    const parent = node.parentElement ?? node;
    // The page break gets a paragraph that ends at once, so what follows begins on the new page.
    // On a slide such a br falls through to a line break.
    if (isNewPage && !this.isPresentation) {
      this.addElementTo(new CRunBreak(break_Page), parent, place);
      this.endParagraph();
      // For anything but a br the answer is false, so that the content of the element is still
      // read.
      return isBreak;
    }
    if (place.css['mso-column-break-before'] === 'always' && isBreak) {
      this.addElementTo(new CRunBreak(break_Column), parent, place);
      return true;
    }
    if (!isBreak) return false;
    if (!isNewPage && checkBlockNext(node, (element) => this._IsBlockElem(element))) {
      // Behind text the break says nothing that the end of the line does not say; alone it is an empty line.
      if (!this.oCurPar) {
        this._Execute_AddParagraph(parent, place);
        this.endParagraph();
      }
      return true;
    }
    this.addElementTo(new CRunBreak(break_Line), parent, place);
    return true;
  },

  readTabs(node: HTMLElement, place: NodePlace): boolean {
    // Only the node's own style counts. place.css also has that of the elements around it, and
    // each element inside would add the tabs again.
    const own: CssProperties = {};
    _parseCss(node.getAttribute('style'), own);
    // A missing or unreadable count gives NaN, which fails the test below like 0 does.
    const count = Number.parseInt(own['mso-tab-count'] ?? '', 10);
    if (!(count > 0)) return false;
    // The tabs stand for the whole content of the node, which is not read. The limit keeps a huge
    // count from flooding the paragraph.
    for (let index = 0; index < Math.min(count, 100); index++) this.addElementTo(new CRunTab(), node, place);
    return true;
  },
});
