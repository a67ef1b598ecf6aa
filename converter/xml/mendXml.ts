const [less, equals, greater, slash, quote] = [0x3c, 0x3d, 0x3e, 0x2f, 0x22];
const [apostrophe, bang, question] = [0x27, 0x21, 0x3f];

/** What is no tag and begins at a place, up to its end; −1 where it has none. */
function behindMark(xml: string, at: number): number {
  const close = xml.startsWith('<!--', at) ? '-->' : xml.startsWith('<![CDATA[', at) ? ']]>' : '>';
  let end = xml.indexOf(close, at);
  if (close === '>' && xml.slice(at, end).includes('[')) {
    // A document type may hold declarations between brackets.
    const behind = xml.indexOf(']', at);
    end = behind < 0 ? -1 : xml.indexOf('>', behind);
  }
  return end < 0 ? -1 : end + close.length;
}

/** Where the names of the open elements stand. A part with more levels gets a closer look. */
const names = new Int32Array(4096);

/** Whether each element ends where it should. All parts of all files are looked at: plain code that makes nothing. */
function isWhole(bytes: Uint8Array): boolean {
  const { length } = bytes;
  let depth = 0;
  for (let at = 0; at < length; at++) {
    if (bytes[at] !== less) continue;
    let code = bytes[++at]!;
    if (code === slash) {
      if (depth === 0) return false;
      let name = names[--depth]!;
      for (code = bytes[++at]!; code > 0x20 && code !== greater; code = bytes[++at]!)
        if (code !== bytes[name++]) return false;
      const behind = bytes[name]!;
      if (behind > 0x20 && behind !== greater) return false;
      while (code <= 0x20) code = bytes[++at]!;
      if (code !== greater) return false;
    } else if (code === bang || code === question) {
      // What is marked as letters may hold anything: whoever reads more than that looks closely.
      while (at < length && bytes[at] !== greater) if (bytes[++at] === less) return false;
    } else {
      if (!(code > 0x20) || code === greater || depth === names.length) return false;
      names[depth++] = at;
      while (code !== greater) {
        if (code === quote || code === apostrophe) {
          const end = code;
          if (bytes[at - 1] !== equals) return false;
          for (code = bytes[++at]!; code !== end; code = bytes[++at]!)
            if (code === less || code === undefined) return false;
          const behind = bytes[at + 1]!;
          if (behind > 0x20 && behind !== greater && behind !== slash) return false;
        } else if (code === less || code === undefined) return false;
        code = bytes[++at]!;
      }
      if (bytes[at - 1] === slash) depth--;
    }
  }
  return depth === 0;
}

/** What holds what, for files in which nothing else shows it. */
const usualContent = `w:document w:body
w:body w:p w:tbl w:sdt w:sectPr
w:tbl w:tblPr w:tblGrid w:tr
w:tr w:trPr w:tc
w:tc w:tcPr w:p w:tbl
w:p w:pPr w:r w:hyperlink
w:r w:rPr w:t
w:hdr w:p w:tbl w:sdt
w:ftr w:p w:tbl w:sdt
w:footnotes w:footnote
w:footnote w:p w:tbl
w:endnotes w:endnote
w:endnote w:p w:tbl
w:comments w:comment
w:comment w:p w:tbl
w:styles w:docDefaults w:latentStyles w:style
w:style w:name w:basedOn w:pPr w:rPr w:tblPr w:tblStylePr
w:numbering w:abstractNum w:num
w:abstractNum w:lvl
w:lvl w:pPr w:rPr
a:tbl a:tblPr a:tblGrid a:tr
a:tr a:tc
a:tc a:txBody a:tcPr
a:p a:pPr a:r a:endParaRPr
a:r a:rPr a:t
p:cSld p:spTree
p:spTree p:sp p:pic p:grpSp p:graphicFrame p:cxnSp
p:sp p:nvSpPr p:spPr p:style p:txBody
office:body office:text office:spreadsheet office:presentation
office:spreadsheet table:table
office:presentation draw:page
office:text text:p text:h text:list table:table text:section
text:list text:list-item
text:list-item text:p text:list
table:table table:table-column table:table-row
table:table-row table:table-cell table:covered-table-cell
table:table-cell text:p
workbook sheets definedNames calcPr
sheets sheet
styleSheet numFmts fonts fills borders cellStyleXfs cellXfs cellStyles dxfs
numFmts numFmt
fonts font
fills fill
borders border
cellStyleXfs xf
cellXfs xf
xf alignment protection
dxfs dxf
worksheet sheetPr dimension sheetViews sheetFormatPr cols sheetData mergeCells pageMargins pageSetup
comments authors commentList
commentList comment
comment text
sheetData row
row c
c f v is
sst si`;

/** What is wrong with a part: its tags do not fit together, or it lacks its end. */
export type Fault = 'isDamaged' | 'endsEarly';

/** Real parts have some dozens of levels. */
const mostNested = 200;
/** So much damage leaves nothing that could be told from it. */
const mostFaults = 1000;

interface Child {
  readonly name: string;
  /** The piece that it begins with. */
  readonly at: number;
}
interface Open extends Child {
  children: Child[];
}

const tag =
  /<(\/?)([^\s<>/="'!?][^\s<>/="']*)((?:\s+[^\s<>/="']+\s*=\s*(?:"[^"<>]*(?:>[^"<]*|<[^">]*)?"|'[^'<>]*(?:>[^'<]*|<[^'>]*)?'))*\s*\/?)>/y;
const brokenTag = /<(\/?)([^\s<>/="'!?][^\s<>/="']*)([^<>]*)>?/y;
/** An attribute as it should be, or one that lacks a quote: its value goes on to the next one. */
const soundOrOpenAttribute =
  /(?<=[\s"'])(?:[^\s=<>"'/]+\s*=\s*(?:"[^"<>]*"|'[^'<>]*')(?=[\s/]|$)|([^\s=<>"'/]+)\s*=\s*["']?([^"'<>]*?)["']?(?=\s+[^\s=<>"'/]+\s*=|\s*\/?$))/g;

/**
 * Closes what lacks its end, begins what lacks its start, and passes over tags that are too many. What belongs where is
 * learned from the part itself.
 */
class Mender {
  private readonly content = new Map<string, Set<string>>();
  private pieces: string[] = [];
  /** What goes before pieces: ends of elements, and behind these starts of others. */
  private ends = new Map<number, string>();
  private starts = new Map<number, string>();
  private open: Open[] = [];
  private faults = 0;
  /** What a part that is cut off lacks. */
  private missingEnd = '';
  private isCutOff = false;

  constructor(private readonly xml: string) {
    for (const line of usualContent.split('\n')) {
      const [name, ...all] = line.split(' ');
      this.content.set(name!, new Set(all));
    }
  }

  /** The text as it should be, or as it is where too much of it is wrong. One that lacks its end gets that if asked. */
  mend(onFault: (fault: Fault) => void, isEnded: boolean): string {
    // What stands behind the damage teaches as much as what stands before it.
    this.read();
    this.read();
    if (this.faults > 0) onFault('isDamaged');
    else if (this.isCutOff) onFault('endsEarly');
    if (this.faults > mostFaults || (this.faults === 0 && !(this.isCutOff && isEnded))) return this.xml;
    const { pieces, ends, starts } = this;
    const text = pieces.map((piece, at) => (ends.get(at) ?? '') + (starts.get(at) ?? '') + piece).join('');
    return isEnded ? text + this.missingEnd : text;
  }

  private holds(outer: Open, name: string): boolean {
    return this.content.get(outer.name)?.has(name) ?? false;
  }

  private learn({ name, children }: Open): void {
    let known = this.content.get(name);
    if (!known) {
      known = new Set();
      this.content.set(name, known);
    }
    for (const child of children) known.add(child.name);
  }

  private read(): void {
    const { xml } = this;
    this.pieces = [];
    this.ends = new Map();
    this.starts = new Map();
    this.open = [{ name: '', at: 0, children: [] }];
    this.faults = 0;
    this.missingEnd = '';
    this.isCutOff = false;
    /** The element whose end has just been read. */
    let ended = '';
    for (let at = 0; at < xml.length && this.faults <= mostFaults; ) {
      const next = xml.indexOf('<', at);
      if (next !== at) {
        const text = xml.slice(at, next < 0 ? xml.length : next);
        if (text.trim() !== '') ended = '';
        this.pieces.push(text);
        at += text.length;
        continue;
      }
      if (/[!?]/.test(xml[at + 1] ?? '')) {
        const end = behindMark(xml, at);
        this.pieces.push(xml.slice(at, end < 0 ? xml.length : end));
        at = end < 0 ? xml.length : end;
        continue;
      }
      tag.lastIndex = at;
      const whole = tag.exec(xml);
      brokenTag.lastIndex = at;
      const found = whole ?? brokenTag.exec(xml);
      if (!found) {
        this.faults++;
        this.pieces.push('&lt;');
        at++;
        continue;
      }
      at += found[0].length;
      // The part ends within a tag.
      if (!whole && at === xml.length && !found[0].endsWith('>')) {
        this.isCutOff = true;
        break;
      }
      const [text, isEnd, name, rest] = found as unknown as [string, string, string, string];
      if (isEnd) {
        if (!whole) this.faults++;
        this.end(name, name === ended, xml.indexOf('<', at) < 0);
        ended = name;
        continue;
      }
      ended = '';
      const isEmpty = rest.endsWith('/');
      const child = { name, at: this.pieces.length };
      this.open.at(-1)!.children.push(child);
      if (!isEmpty) this.open.push({ ...child, children: [] });
      if (whole) this.pieces.push(text);
      else {
        this.faults++;
        const attributes = Array.from(
          rest.replace(/\s{99,}/g, ' ').matchAll(soundOrOpenAttribute),
          ([all, own, value]) => (own === undefined ? all : `${own}="${value}"`),
        );
        this.pieces.push(`<${[name, ...attributes].join(' ')}${isEmpty ? '/' : ''}>`);
      }
    }
    // What is cut off is open to its end, but no element swallows those beside it.
    this.isCutOff ||= this.open.length > 1;
    while (this.open.length > 1 && this.faults <= mostFaults) this.close(true);
  }

  private end(name: string, isDoubled: boolean, isLast: boolean): void {
    const { open, pieces } = this;
    const top = open.at(-1)!;
    if (top.name === name) {
      if (open.length === 2 && !isLast) {
        // The whole ends where there is nothing more.
        this.faults++;
        return;
      }
      this.learn(top);
      open.pop();
      pieces.push(`</${name}>`);
      return;
    }
    this.faults++;
    let place = open.length - 1;
    const last = Math.max(place - mostNested, 0);
    while (place >= last && open[place]!.name !== name) place--;
    if (place < last) place = -1;
    if (isDoubled || (place === 1 && !isLast)) return;
    if (place < 0) {
      this.begin(name);
      return;
    }
    while (open.length > place + 1 && this.faults <= mostFaults) this.close();
    open.pop();
    pieces.push(`</${name}>`);
  }

  /** An element ends that has not begun. */
  private begin(name: string): void {
    const { open, pieces } = this;
    const top = open.at(-1)!;
    const around = open.at(-2);
    const own: Open = { name, at: 0, children: [] };
    const isUsual = (one: Open): boolean => this.holds(one, name) || one.children.some((child) => child.name === name);
    if (around && !this.holds(top, name) && !this.holds(around, top.name) && isUsual(around)) {
      // Its start has another name.
      pieces[top.at] = pieces[top.at]!.replace(top.name, () => name);
      around.children.splice(-1, 1, { name, at: top.at });
      open.pop();
      pieces.push(`</${name}>`);
      return;
    }
    if (around && !this.xml.includes(`</${top.name}>`)) {
      // Its end has another name.
      open.pop();
      pieces.push(`</${top.name}>`);
      return;
    }
    let first = top.children.length;
    while (first > 0 && this.holds(own, top.children[first - 1]!.name)) first--;
    const [child] = top.children.splice(first);
    const at = child?.at ?? pieces.length - 1;
    // Letters belong to it as well.
    if (!child && (!this.holds(top, name) || /^<|^\s*$/.test(pieces[at] ?? ''))) return;
    this.starts.set(at, `<${name}>${this.starts.get(at) ?? ''}`);
    top.children.push({ name, at });
    pieces.push(`</${name}>`);
  }

  /** Ends the innermost element, which has no end of its own: before what belongs beside it, or here. */
  private close(isCutOff = false): void {
    const { open, pieces, ends } = this;
    const ended = open.pop()!;
    const around = open.at(-1)!;
    const { name, children } = ended;
    const isBeside = (child: Child, place: number): boolean =>
      !this.holds(ended, child.name)
        ? child.name === name || this.holds(around, child.name)
        : child.name === name && place === 0 && !isCutOff;
    const first = children.findIndex(isBeside);
    if (first < 0) {
      if (isCutOff) this.missingEnd += `</${name}>`;
      else pieces.push(`</${name}>`);
      return;
    }
    this.faults++;
    const at = children[first]!.at;
    // The same start stands there twice.
    if (first === 0 && children[0]!.name === name) pieces[ended.at] = '';
    else ends.set(at, `${ends.get(at) ?? ''}</${name}>`);
    for (let i = first; i < children.length; i++) around.children.push(children[i]!);
  }
}

/**
 * A part whose tags fit together: the text itself, or what can be made of it where they do not.
 * @param onFault called where something is wrong
 * @param bytes the same text, where it is at hand so
 * @param isEnded whether a part that is cut off gets the ends that it lacks; who reads it does without
 */
export function mendXml(xml: string, onFault: (fault: Fault) => void, bytes?: Uint8Array, isEnded = false): string {
  return isWhole(bytes ?? new TextEncoder().encode(xml)) ? xml : new Mender(xml).mend(onFault, isEnded);
}
