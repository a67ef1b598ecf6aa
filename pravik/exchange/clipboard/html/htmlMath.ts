/*
 * Carries equations between clipboard HTML and the editor's own ParaMath objects. On copying, an
 * equation is written to binary memory, decoded into XML elements and put into a conditional
 * comment, followed by its plain text for other readers. Pasting runs the other way: HTML wrappers
 * in the comment become run properties, the XML is encoded to binary, and the equation readers
 * fill a scratch paragraph. One table of elements serves both directions. MathML elements skip the
 * binary step and go from their reader to addEquation.
 */
import { group, List } from '#converter/binary/List.ts';
import { equation, equationParagraph } from '#converter/docx/tables/equations.ts';
import { elementToText, XmlElement } from '#converter/xml/XmlElement.ts';
import { readXml } from '#converter/xml/XmlTreeReader.ts';
import { c_oSerParType } from '../../../common/base/codes/binary/documentBinary.ts';
import { CMemory } from '../../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../../common/base/memory/FT_Stream2.ts';
import { items } from '../../../common/base/memory/itemFraming.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { ExecuteNoHistory } from '../../../common/history/ExecuteNoHistory.ts';
import { lookOver, rewriteLooks } from '../../../common/shapes/transfer/equationLooks.ts';
import { DocReadResult } from '../../../word/binary/DocReadResult.ts';
import { DocSaveParams } from '../../../word/binary/DocSaveParams.ts';
import { DocumentTableReader } from '../../../word/binary/documentTable.ts';
import { readEquations, writeEquation } from '../../../word/binary/equationItems.ts';
import { MathMLReader } from '../../../word/math/input/mathml/MathML.ts';
import { ParaMath } from '../../../word/math/ParaMath.ts';
import type { CParagraphContentBase } from '../../../word/paragraph/items/CParagraphContentBase.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import { CopyElement, CopyMark } from '../CopyElement.ts';
import type { PasteProcessor } from '../PasteProcessor.ts';
import { _ParseColor } from './cssValues.ts';

const equationStart = '[if gte msEquation 12]>';
const equationEnd = '<![endif]';
const insteadOfEquation = '[if !msEquation]';
const names =
  'xmlns:m="http://schemas.openxmlformats.org/officeDocument/2006/math" ' +
  'xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"';

const equations = new List(items, [
  group('m:oMath', c_oSerParType.OMath, equation),
  group('m:oMathPara', c_oSerParType.OMathPara, equationParagraph(new List(items, []))),
]);

const commentNode = 8;

/** Whether a comment of an office program holds an equation. */
export const isSupportPasteMathContent = (text: string): boolean => text.startsWith(equationStart);

/** The equation with a size of its own: styles stay behind. */
const withSize = (equation: ParaMath, FontSize: number): ParaMath =>
  ExecuteNoHistory(
    () => {
      const copy = equation.Copy();
      // It stands in no line that would tell.
      if (equation.IsInlineMode()) Object.assign(copy, { isLoneInLine: true, Jc: undefined });
      else copy.isLoneInLine = equation.isLoneInLine;
      const around = Object.assign(new CTextPr(), { FontSize });
      rewriteLooks(copy.Root, (own) => lookOver(around, own));
      return copy;
    },
    null,
    [],
  );

/** An equation as office programs write it. What stands for it elsewhere is one element. */
export function copyEquation(equation: ParaMath, into: CopyElement): void {
  // Without a size, or with zero, the equation is written as it stands and the span gets no style.
  const size = equation.Root.compileTextPr(false, true)?.FontSize;
  const memory = new CMemory();
  writeEquation({ memory, params: new DocSaveParams() }, size ? withSize(equation, size) : equation);
  // Only the bytes up to pos have been written, so the stream is cut there.
  const stream = new FT_Stream2(memory.GetData().slice(0, memory.pos));
  const root = new XmlElement('root');
  // The root merely gathers what is decoded: its children are written out, never the root itself.
  equations.decode({ stream } as Parameters<typeof equations.decode>[0], memory.pos, root);
  // Two hyphens would end the comment.
  const markup = root.children.map(elementToText).join('').replace(/--/g, '-&#45;');
  // An HTML parser turns the second mark into a comment whose data is exactly insteadOfEquation.
  // On pasting, _checkSkipMath finds it right before the span and skips the text, so the equation
  // does not come twice.
  into.addChild(new CopyMark(`<!--${equationStart}${markup}${equationEnd}--><!${insteadOfEquation}>`));
  const style = size ? `font-size:${size}pt` : undefined;
  into.addChild(new CopyElement('span', { style })).addChild(equation.Root.GetTextContent().str);
  into.addChild(new CopyMark('<![endif]>'));
}

const hasEquation = (node: Node): boolean =>
  Array.from(node.childNodes).some(
    (child) => child.nodeType === commentNode && isSupportPasteMathContent(child.nodeValue ?? ''),
  );

/** Equations: office programs write them into comments, beside pictures of them; web pages as elements. */
export const htmlMath = methodsOf<PasteProcessor>()({
  /** Reads the equations of a comment; true for those that stand on a line of their own, nothing when there is none. */
  _parseMathContent(comment: Comment, paragraph: Paragraph): boolean | undefined {
    // What office programs write here is not quite XML: a language such as lang=EN-US may lack
    // quotes, and that alone would make the whole parse fail.
    const text = comment.data
      .replace(equationStart, '')
      .replace(equationEnd, '')
      .replace(/\slang=["']?\w+-\w+["']?/g, '')
      .trim();
    // The comment uses the prefixes m and w without declaring them, so the added root does. Text
    // that is no XML gives null and is read as empty.
    const root = readXml(runsWithLook(`<root ${names}>${text}</root>`, comment.ownerDocument) ?? '');
    if (!root?.children.length) return undefined;
    const memory = new CMemory();
    equations.encode({ memory } as Parameters<typeof equations.encode>[0], root);
    const stream = new FT_Stream2(memory.GetData().slice(0, memory.pos));
    const input = { stream, result: new DocReadResult(this.oLogicDocument) };
    const reader = new DocumentTableReader(input);
    // Each equation goes in before the last item of the paragraph, which stays last. With one item
    // the first equation lands at 0, the next at 1, so their order is kept.
    items.read(stream, memory.pos, (item, length) =>
      readEquations(
        input,
        item,
        length,
        (one) => paragraph.AddToContent(paragraph.Content.length - 1, one),
        (size) => reader.readRun(size, paragraph),
      ),
    );
    // The closing bracket matters: m:oMathPara begins with the same letters but counts as standing
    // on its own line.
    return !text.startsWith('<m:oMath>');
  },

  readMathComment(comment: Comment): void {
    if (!isSupportPasteMathContent(comment.data)) return;
    // Reading into a paragraph of its own leaves the pasted content untouched when the comment
    // turns out to hold nothing.
    const scratch = this.owner.createParagraph();
    const isDisplayed = this._parseMathContent(comment, scratch);
    if (isDisplayed === undefined) return;
    // The scratch paragraph itself becomes a block here; otherwise only its equations move into
    // the current paragraph.
    if (isDisplayed || !this.oCurPar || this.isPresentation) {
      this.endParagraph();
      this.aContent.push(scratch);
      this.addedCount++;
    } else for (const one of scratch.Content) if (one instanceof ParaMath) this.addEquation(one);
  },

  addEquation(item: CParagraphContentBase): void {
    const { oCurPar: paragraph } = this;
    if (!paragraph) return;
    this._CommitElemToParagraph(item);
    // Text behind the equation must begin a new run, not go on in the run or link before it.
    this.oCurRun = null;
    this.curLink = null;
    this.isBehindBlank = false;
  },

  /** Beside an equation stands a picture of it, for those who cannot read it. */
  _checkSkipMath(node: Element): boolean {
    const before = node.previousSibling;
    if (before?.nodeType === commentNode && before.nodeValue === insteadOfEquation) return true;
    // One span between the node and its paragraph is stepped over.
    const parent = /^span$/i.test(node.parentElement?.nodeName ?? '')
      ? node.parentElement?.parentElement
      : node.parentElement;
    // A missing parent gives an empty name and fails the first test, so hasEquation always gets a
    // real one. It looks at direct children only.
    return /^(?:p|body)$/i.test(parent?.nodeName ?? '') && /^(?:img|span)$/i.test(node.nodeName) && isPictureOnly(node)
      ? hasEquation(parent!)
      : false;
  },

  readMathML(node: Element): void {
    const text = new XMLSerializer().serializeToString(node);
    const read = new MathMLReader().toParaMath(text) as unknown as ParaMath;
    // addEquation does nothing without a current paragraph, so one has to be provided first.
    this._Decide_AddParagraph(node.parentElement ?? node, { css: {} });
    this.addEquation(read);
  },
});

/** How the letters of an equation look: elements of HTML around and within its runs say so. */
type RunLook = Readonly<Record<'w:u' | 'w:strike' | 'w:color' | 'w:sz', string | undefined>>;

const wordNames = 'http://schemas.openxmlformats.org/wordprocessingml/2006/main';
const mathNames = 'http://schemas.openxmlformats.org/officeDocument/2006/math';
/**
 * Of these, i and b add nothing to the look; they are only taken away.
 */
const wrappers = /^(?:span|i|b|u|s)$/i;

function lookWithin(node: Element, outer: RunLook, page: Document): RunLook {
  const name = node.localName.toLowerCase();
  if (name === 'u') return { ...outer, 'w:u': 'single' };
  if (name === 's') return { ...outer, 'w:strike': '1' };
  if (name !== 'span') return outer;
  // Elements parsed as XML have no style object, so one of the page's own elements parses the
  // declarations.
  const { style } = page.createElement('span');
  style.cssText = node.getAttribute('style') ?? '';
  // Only sizes in points count. They are written in half points: 10.5pt becomes 21.
  const points = style.fontSize.endsWith('pt') ? Number.parseFloat(style.fontSize) : Number.NaN;
  // Browsers give a colour in numbers as numbers, one by its name as the name.
  const [r, g, b] = colorNumbers(style.color);
  return {
    ...outer,
    ...(r !== undefined && { 'w:color': [r, g!, b!].map((part) => part.toString(16).padStart(2, '0')).join('') }),
    ...(points > 0 && { 'w:sz': String(Math.round(points * 2)) }),
  };
}

/** The three parts of a colour as a browser shows it. */
function colorNumbers(color: string): number[] {
  // A canvas gives back an opaque colour as six hex digits, whether it was set by name or by
  // numbers: red comes out as #ff0000.
  const painter = color ? document.createElement('canvas').getContext('2d') : null;
  if (!painter) return [];
  painter.fillStyle = color;
  const { r, g, b } = _ParseColor(String(painter.fillStyle)) ?? {};
  return r === undefined ? [] : [r, g!, b!];
}

/** The equations of a comment, where HTML stands between their elements, as files have them; null for what is no XML. */
function runsWithLook(text: string, page: Document): string | null {
  // The parser does not throw on malformed text but returns a document with a parsererror element.
  const xml = new DOMParser().parseFromString(text, 'application/xml');
  if (xml.querySelector('parsererror')) return null;
  const formattingOf = (look: RunLook): Element | null => {
    const formatting = xml.createElementNS(wordNames, 'w:rPr');
    for (const [name, value] of Object.entries(look)) {
      if (!value) continue;
      const one = xml.createElementNS(wordNames, name);
      one.setAttributeNS(wordNames, 'w:val', value);
      formatting.append(one);
    }
    return formatting.childElementCount ? formatting : null;
  };
  // A run has one look for all its letters, so wrappers anywhere inside it add up, and where two
  // disagree the later one wins. A 12pt span around a run whose x stands in a u gives w:u single,
  // w:sz 24 and the letter x.
  const finishRun = (run: Element, outer: RunLook): void => {
    let look = outer;
    const seek = (node: Element): void => {
      for (const child of node.children)
        if (wrappers.test(child.localName)) {
          look = lookWithin(child, look, page);
          seek(child);
        }
    };
    seek(run);
    // Existing properties are set aside before the text is gathered, so blanks between their
    // elements do not end up among the letters.
    const kept = Array.from(run.children).filter(({ localName }) => localName === 'rPr');
    for (const one of kept) one.remove();
    const letters = xml.createElementNS(mathNames, 'm:t');
    letters.textContent = run.textContent;
    run.replaceChildren(...kept, ...[formattingOf(look) ?? []].flat(), letters);
  };
  const unwrap = (parent: Element, look: RunLook): void => {
    // The list is copied because children is live and changes as wrappers are replaced.
    for (const child of Array.from(parent.children)) {
      if (child.localName === 'r' && child.namespaceURI === mathNames) finishRun(child, look);
      else if (wrappers.test(child.localName) && child.namespaceURI === null) {
        // The inside is finished first, while the wrapper's look is still known. Then its child
        // elements take its place, and loose text between them is dropped.
        unwrap(child, lookWithin(child, look, page));
        child.replaceWith(...child.children);
      } else unwrap(child, look);
    }
  };
  unwrap(xml.documentElement, { 'w:u': undefined, 'w:strike': undefined, 'w:color': undefined, 'w:sz': undefined });
  return new XMLSerializer().serializeToString(xml);
}

/**
 * Non-breaking spaces count as blank here too, since trim removes them.
 */
const isPictureOnly = (node: Element): boolean =>
  /^img$/i.test(node.nodeName) || (node.querySelector('img') !== null && !node.textContent?.trim());
