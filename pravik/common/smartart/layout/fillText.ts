import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import type { ParaRun } from '../../../word/run/ParaRun.ts';
import { encodeBase64 } from '../../base/codecs/Base64.ts';
import { DiagramDirection, ConstraintType as T } from '../../base/codes/binary/diagramBinary.ts';
import {
  VERTICAL_ANCHOR_TYPE_BOTTOM,
  VERTICAL_ANCHOR_TYPE_CENTER,
  VERTICAL_ANCHOR_TYPE_TOP,
} from '../../base/codes/binary/presentationBinary.ts';
import { numbering_presentationnumfrmt_Char, numbering_presentationnumfrmt_None } from '../../base/codes/bullets.ts';
import { align_Center, align_Left, align_Right, linerule_Auto } from '../../base/codes/textFormatting.ts';
import { groupBy } from '../../base/groupBy.ts';
import { CMemory } from '../../base/memory/CMemory.ts';
import { mmPerPoint } from '../../base/units.ts';
import { createBullet } from '../../format/bullets/createBullet.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import { CBodyPr } from '../../format/text/CBodyPr.ts';
import { TextListStyle } from '../../format/text/TextListStyle.ts';
import { CParaPr } from '../../formatting/paragraph/CParaPr.ts';
import { CTextPr } from '../../formatting/text/CTextPr.ts';
import type { CShape } from '../../shapes/objects/CShape.ts';
import { CTextBody } from '../../shapes/objects/text/CTextBody.ts';
import type { DataNode } from './DataNode.ts';
import type { OpenedLook } from './OpenedLook.ts';
import type { PresNode } from './PresNode.ts';

/** What no eye sees, in millimetres. */
export const precision = 0.01;
const prompt = '[Text]';
export const largest = 65;
export const least = 5;
export const levelCount = 9;
/** Where nothing else is said, items within have letters of this part of the size. */
const usualSecondary = 0.78;
const usualMargin = 0.56;
/** Lines, and the room after a paragraph, in hundredths of the size: of texts, and of items within. */
const usualSpacing = { lnSpPar: 90, lnSpCh: 90, lnSpAfParP: 35, lnSpAfChP: 15 } as const;
const alignments: Readonly<Record<string, number>> = { l: align_Left, ctr: align_Center, r: align_Right };
const anchors: Readonly<Record<string, number>> = {
  t: VERTICAL_ANCHOR_TYPE_TOP,
  mid: VERTICAL_ANCHOR_TYPE_CENTER,
  b: VERTICAL_ANCHOR_TYPE_BOTTOM,
};
const insets = [
  ['lIns', T.lMarg, 'Left'],
  ['tIns', T.tMarg, 'Top'],
  ['rIns', T.rMarg, 'Right'],
  ['bIns', T.bMarg, 'Bottom'],
] as const;

const otherSides: ReadonlyMap<number, number> = new Map([
  [T.lMarg, T.rMarg],
  [T.rMarg, T.lMarg],
]);

/** What a text was when its file was opened. */
export interface OpenedText {
  readonly text: string;
  /** It knows the sizes that the layout of another program had given to the letters. */
  readonly look: OpenedLook;
  /** What that layout had given to its paragraphs, and what the data said in its place. */
  readonly places: ReadonlyMap<string, CParaPr>;
  readonly said: ReadonlySet<string>;
}

/** What a layout gives to paragraphs, and people as well. */
const placing = ['Jc', 'Ind', 'Spacing', 'Bullet', 'Bidi'] as const;
function placeOf(pr: CParaPr, name: (typeof placing)[number]): string {
  const writer = new CMemory();
  Object.assign(new CParaPr(), { [name]: pr[name] }).Write_ToBinary(writer);
  return name + encodeBase64(writer.data, 0, writer.pos);
}

/** What people have given to a paragraph, beside what the data say of it. */
export function givenParaPr({ Pr }: Paragraph, inData: CParaPr | undefined, opened: OpenedText | null): CParaPr {
  const given = inData?.Copy() ?? new CParaPr();
  const own = Pr.Copy();
  for (const name of placing) {
    const before = opened?.places.get(placeOf(Pr, name));
    if (!before) Object.assign(given, { [name]: own[name] });
    // Somebody gave it something, and took that back.
    else if (inData && !opened!.said.has(placeOf(inData, name))) Object.assign(given, { [name]: before.Copy()[name] });
  }
  return given;
}

export const hasLetters = (run: ParaRun): boolean => /\S/.test(run.GetText());
const lettersOf = (content: CTextBody['content'] | undefined): string => content?.GetText({ ParaSeparator: '' }) ?? '';

/** Whether people have given letters the size that they have. */
export const hasOwnSize = (run: ParaRun, opened: OpenedText | null): boolean =>
  opened ? opened.look.hasOwnSize(run) : Boolean(run.Pr.FontSize);

export function readOpenedText({ content }: CTextBody, items: readonly DataNode[], look: OpenedLook): OpenedText {
  const inData = items.flatMap(({ point }) => (point?.t?.content.Content ?? []) as Paragraph[]);
  const places = new Map<string, CParaPr>();
  const said = new Set<string>();
  for (const [index, { Pr }] of (content.Content as Paragraph[]).entries()) {
    const before = inData[index]?.Pr.Copy() ?? new CParaPr();
    for (const name of placing) {
      const [place, own] = [placeOf(Pr, name), placeOf(before, name)];
      if (place !== own) places.set(place, before);
      said.add(own);
    }
  }
  // What somebody has written before it was read stands in the shape alone.
  const text = items.map(({ point }) => lettersOf(point?.t?.content)).join('');
  return { text, look, places, said };
}

/** The largest whole size below one that fails; the first is taken whether it fits or not. */
export function largestBetween(first: number, failing: number, fits: (size: number) => boolean): number {
  let [low, high] = [first, failing];
  while (high - low > 1) {
    const middle = (low + high) >> 1;
    if (fits(middle)) low = middle;
    else high = middle;
  }
  return low;
}

/** Between which sizes lies the largest one with which a text has room: it is looked for once, as far as it matters. */
class KnownSizes {
  fitting = 0;
  failing = Number.POSITIVE_INFINITY;
}

/** A shape with the text of some items: the size of its letters is found once all shapes that share it are there. */
export class DiagramText {
  readonly shape: CShape;
  /** The node whose layout says how the text stands. */
  readonly node: PresNode;
  readonly items: readonly DataNode[];
  private readonly color: CUniFill | null;
  private hasBullets = false;
  private readonly firstBullet: number;
  private readonly opened: OpenedText | null;
  private known = new KnownSizes();
  /** What is known of a prompt, by how the empty lines stand. */
  private readonly ofPrompts = new Map<string, KnownSizes>();
  size = largest;

  /** A text that was opened stays as it is but for its size; the others are made. */
  constructor(
    shape: CShape,
    node: PresNode,
    items: readonly DataNode[],
    color: CUniFill | null,
    opened: OpenedText | null = null,
  ) {
    this.shape = shape;
    this.node = node;
    this.items = items;
    this.color = color;
    this.opened = opened;
    // Level 0 stands for none.
    this.firstBullet = (node.algorithm?.paramNumber('stBulletLvl', 2) ?? 2) || Number.POSITIVE_INFINITY;
    const base = this.upperLevel;
    this.hasBullets = items.some(({ depth }) => depth - base + 1 >= this.firstBullet);
    if (opened) this.reopen();
    else this.fill();
  }

  /** It looks as in its file. */
  reopen(): void {
    this.size = this.openedSize;
    this.known = new KnownSizes();
    this.known.fitting = this.openedSize;
    this.node.fontSize = this.hasOwnSize ? null : this.openedSize;
  }

  private get upperLevel(): number {
    return Math.min(...this.items.map(({ depth }) => depth));
  }

  private fill(): void {
    const { shape, items } = this;
    const { content } = shape.createTextBody();
    const base = this.upperLevel;
    const shift = this.isAllBullets ? 1 : 0;
    let count = 0;
    content.Internal_Content_RemoveAll();
    for (const item of items) {
      const level = Math.min(item.depth - base + shift, levelCount - 1);
      // An item that nobody has written has a paragraph all the same, for whoever will.
      for (const source of (item.point?.t ?? new CTextBody()).content.Content) {
        const paragraph = source.Copy(content) as Paragraph;
        paragraph.Set_PresentationLevel(level);
        content.Internal_Content_Add(count++, paragraph, false);
      }
    }
    if (!count) content.ClearContent(true);
    this.setSize(largest);
  }

  get isEmpty(): boolean {
    return this.shape.txBody!.content.IsEmpty();
  }

  /** Whether it asks people to write something. */
  get isAsking(): boolean {
    return this.isEmpty && this.items.some(({ point }) => point?.prSet?.phldrT);
  }

  /** Whether somebody has given all letters sizes of their own. */
  get hasOwnSize(): boolean {
    const { runs, hasOthers } = this.sized;
    return runs.length > 0 && !hasOthers;
  }

  /** The letters to which somebody has given a size, and whether there are others. What isn't written yet has none. */
  private get sized(): { readonly runs: readonly ParaRun[]; readonly hasOthers: boolean } {
    const runs: ParaRun[] = [];
    let hasOthers = false;
    if (this.isEmpty) return { runs, hasOthers };
    this.shape.txBody!.content.CheckRunContent((run: ParaRun) => {
      if (hasOwnSize(run, this.opened)) runs.push(run);
      else hasOthers ||= hasLetters(run);
      return false;
    });
    return { runs, hasOthers };
  }

  /** The largest size that somebody has given; 0 where some letters have that of their group. */
  private get ownSize(): number {
    const { runs, hasOthers } = this.sized;
    return hasOthers ? 0 : Math.max(0, ...runs.map(({ Pr }) => Pr.FontSize!));
  }

  /** Takes the size of its group, but where somebody has given one: then margins and indents follow that. */
  takeSize(size: number): void {
    const next = this.ownSize || size;
    if (next !== this.size) this.setSize(next);
  }

  /** Whether it is as it was in its file: then its letters have the size from there. */
  get isAsOpened(): boolean {
    return this.opened !== null && this.opened.text === lettersOf(this.shape.txBody!.content);
  }
  get openedSize(): number {
    return this.opened?.look.sizeOf(this.shape) || largest;
  }

  /** Takes over how the text of another shape stands, which was laid out anew with the same letters. */
  follow(twin: CTextBody): void {
    this.opened?.look.freeSizes(this.shape);
    const body = this.shape.txBody!;
    body.setBodyPr(twin.bodyPr!.createDuplicate());
    body.setLstStyle(twin.lstStyle!.createDuplicate());
    this.shape.recalcText();
  }

  private get knownSizes(): KnownSizes {
    if (!this.isEmpty) return this.known;
    const writer = new CMemory();
    for (const { Pr } of this.shape.txBody!.content.Content as Paragraph[]) Pr.Write_ToBinary(writer);
    const look = encodeBase64(writer.data, 0, writer.pos, true);
    const known = this.ofPrompts.get(look) ?? new KnownSizes();
    this.ofPrompts.set(look, known);
    return known;
  }

  /** The text has changed. */
  forgetSizes(withPrompts = false): void {
    this.known = new KnownSizes();
    if (withPrompts) this.ofPrompts.clear();
    if (this.opened) this.size = 0;
  }
  /** The least size of which it is known that the text has no room with it. */
  get failing(): number {
    return this.knownSizes.failing;
  }

  /** The mark that texts of one size share; a text without one has a size of its own. */
  get group(): object {
    const { fontGroups } = this.node;
    const secondary = this.isAllBullets ? fontGroups.get(T.secFontSz) : undefined;
    return secondary ?? fontGroups.get(T.primFontSz) ?? this;
  }
  private get isAllBullets(): boolean {
    return this.firstBullet === 1;
  }
  get most(): number {
    const given = this.node.getConstr(this.isAllBullets ? T.secFontSz : T.primFontSz);
    const limits = this.node.fontLimits.map(({ node, fact }) => (node.fontSize ?? largest) * fact);
    return Math.floor(Math.min(given || largest, largest, ...limits));
  }
  get fewest(): number {
    return Math.min(this.node.leastFontSize ?? least, least);
  }

  private get isRightToLeft(): boolean {
    let root = this.node;
    while (root.parent) root = root.parent;
    const { dir } = root.point?.prSet?.presLayoutVars ?? root.variables ?? {};
    return dir === DiagramDirection.rev;
  }

  /** Whether it has items that belong to others: these have an alignment and a place of their own. */
  private get hasChildren(): boolean {
    const { upperLevel } = this;
    return this.isAllBullets || this.items.some(({ depth }) => depth > upperLevel);
  }

  private alignment(): number {
    const { algorithm } = this.node;
    const isReversed = this.isRightToLeft;
    const name = this.hasChildren
      ? isReversed
        ? algorithm?.param('shpTxRTLAlignCh', 'r')
        : algorithm?.param('shpTxLTRAlignCh', 'l')
      : algorithm?.param(isReversed ? 'parTxRTLAlign' : 'parTxLTRAlign', 'ctr');
    return alignments[name ?? 'ctr'] ?? align_Center;
  }

  /** Gives the letters a size in points; margins, indents and bullets follow it. */
  setSize(size: number): void {
    const { shape, node, firstBullet, hasBullets } = this;
    this.size = size;
    this.opened?.look.freeSizes(this.shape);
    const body = shape.txBody!;
    const own = this.items[0]?.point;
    const free = own?.isRecalculateInsets();
    const bodyPr = new CBodyPr();
    const [anchor, anchorOfChildren] = [
      node.algorithm?.param('txAnchorVert', 'mid') ?? 'mid',
      node.algorithm?.param('txAnchorVertCh', 't') ?? 't',
    ];
    bodyPr.merge(node.frame.look?.txPr);
    bodyPr.merge(own?.t?.bodyPr);
    bodyPr.anchor =
      own?.t?.bodyPr?.anchor ?? anchors[this.hasChildren ? anchorOfChildren : anchor] ?? VERTICAL_ANCHOR_TYPE_CENTER;
    for (const [inset, type, side] of insets) {
      if (free && !free[side]) continue;
      const margin = node.frame.isMirrored ? (otherSides.get(type) ?? type) : type;
      const fixed = node.marginOf(margin);
      const points = fixed ?? (node.factors.get(margin) ?? usualMargin) * size;
      bodyPr[inset] = points * mmPerPoint;
    }
    body.setBodyPr(bodyPr);
    const styles = new TextListStyle();
    const secondary = this.isAllBullets ? size : Math.round(size * (node.factors.get(T.secFontSz) ?? usualSecondary));
    for (let level = 0; level < levelCount; level++) {
      const isBullet = hasBullets && (this.isAllBullets ? level > 0 : level + 1 >= firstBullet);
      styles.levels[level] = this.levelOf(level, isBullet, isBullet ? secondary : size);
    }
    body.setLstStyle(styles);
    shape.recalcText();
  }

  private spacing(name: keyof typeof usualSpacing): number {
    const usual = usualSpacing[name];
    return (this.node.algorithm?.paramNumber(name, usual) ?? usual) / 100;
  }

  private levelOf(level: number, isBullet: boolean, size: number): CParaPr {
    const paraPr = new CParaPr();
    const indent = isBullet ? Math.ceil(size * 0.15) * 4.5 * mmPerPoint : 0;
    paraPr.Jc = this.alignment();
    if (this.isRightToLeft) paraPr.Bidi = true;
    paraPr.Spacing.Line = this.spacing(isBullet ? 'lnSpCh' : 'lnSpPar');
    paraPr.Spacing.LineRule = linerule_Auto;
    paraPr.Spacing.Before = 0;
    paraPr.Spacing.After = size * mmPerPoint * this.spacing(isBullet ? 'lnSpAfChP' : 'lnSpAfParP');
    paraPr.Ind.Left = indent * Math.max(level, 1);
    paraPr.Ind.FirstLine = -indent;
    paraPr.Bullet = createBullet(
      isBullet ? numbering_presentationnumfrmt_Char : numbering_presentationnumfrmt_None,
    ) as unknown as CParaPr['Bullet'];
    const textPr = new CTextPr();
    textPr.FontSize = size;
    textPr.FontSizeCS = size;
    if (this.color) textPr.Unifill = this.color.createDuplicate();
    paraPr.DefaultRunPr = textPr;
    return paraPr;
  }

  /** Whether the text stays in its room without a broken word. */
  private fits(size: number): boolean {
    if (size !== this.size) this.setSize(size);
    const { shape } = this;
    const content = shape.txBody!.content;
    const { contentH, textRectW, textRectH } = shape.recalculateDocContent(content, shape.getBodyPr());
    // The least that a word is wider than its line breaks it.
    return contentH <= textRectH + precision && content.RecalculateMinMaxContentWidth().Min <= textRectW;
  }

  /** The largest size with which the text has room. */
  findSize(most: number): number {
    const known = this.knownSizes;
    if (known.fitting >= most) return most;
    this.shape.recalculateLook();
    const search = (): number => this.searchSize(most, known);
    return this.isEmpty ? this.withPrompt(search) : this.asOneSize(search);
  }

  /** A word that somebody has made larger or smaller leaves the other letters as they are. */
  private asOneSize(find: () => number): number {
    const sizes = this.sized.runs.map(({ Pr }) => [Pr, Pr.FontSize, Pr.FontSizeCS] as const);
    if (!sizes.length) return find();
    const refresh = (): void => {
      this.shape.txBody!.dropCompiledText();
      this.shape.recalcText();
    };
    for (const [look] of sizes) Object.assign(look, { FontSize: undefined, FontSizeCS: undefined });
    refresh();
    const size = find();
    for (const [look, FontSize, FontSizeCS] of sizes) Object.assign(look, { FontSize, FontSizeCS });
    refresh();
    return size;
  }

  /** What will be written has room for a word at least. */
  private withPrompt(find: () => number): number {
    const paragraph = this.shape.txBody!.content.GetFirstParagraph()!;
    const run = paragraph.createRun();
    run.AddText(prompt);
    paragraph.AddToContent(0, run);
    const size = find();
    paragraph.RemoveFromContent(0, 1);
    // The cursor stands where an empty line has it.
    this.shape.recalcText();
    return size;
  }

  private searchSize(most: number, known: KnownSizes): number {
    let low = Math.max(Math.min(this.fewest, most), known.fitting);
    const high = Math.min(most, known.failing);
    // The least size is taken whether the text has room with it or not.
    if (high > low) {
      if (high < known.failing && this.fits(high)) low = high;
      else known.failing = high;
    }
    known.fitting = largestBetween(low, high, (size) => {
      const hasRoom = this.fits(size);
      if (!hasRoom) known.failing = size;
      return hasRoom;
    });
    return known.fitting;
  }
}

/** Gives texts that share their size the largest one with which each of them has room. */
function fitGroup(group: readonly DiagramText[], most: number, edited: DiagramText | null): void {
  const isWritten = group.some((text) => !text.isEmpty);
  const fitted = group.filter((text) => !text.hasOwnSize && (!isWritten || !text.isEmpty || text.isAsking));
  let size = Math.min(Math.round(most), ...group.map((text) => text.most));
  // Whatever was changed, what stands as it did in the file keeps its size, unless there is less room now.
  const untouched = edited && group.find((text) => text !== edited && text.isAsOpened && !text.hasOwnSize);
  if (untouched) size = Math.min(size, untouched.openedSize);
  if (edited?.isAsOpened && !edited.hasOwnSize && group.every((text) => text.isAsOpened)) size = edited.openedSize;
  else {
    // The one that has changed comes first, then those that are known to have the least room: that saves most layouts.
    size = Math.min(size, ...fitted.map((text) => text.failing - 1));
    if (edited && fitted.includes(edited)) size = edited.findSize(size);
    for (const text of fitted) size = text.findSize(size);
  }
  for (const text of group) text.takeSize(size);
  for (const { node } of fitted) node.fontSize = size;
}

/** Gives all texts their sizes. */
export function fitTexts(texts: readonly DiagramText[], most: number): void {
  for (const group of groupBy(texts, (text) => text.group).values()) fitGroup(group, most, null);
}

/** A text has changed: those that share its size get another one, and those that are never larger than these. */
export function refitTexts(texts: readonly DiagramText[], edited: DiagramText, most: number): void {
  edited.forgetSizes();
  const groups = groupBy(texts, (text) => text.group);
  const group = groups.get(edited.group)!;
  const before = edited.node.fontSize;
  fitGroup(group, most, edited);
  if (before === edited.node.fontSize) return;
  const nodes = new Set(group.map(({ node }) => node));
  const isLimited = ({ node, isEmpty }: DiagramText): boolean =>
    !isEmpty && node.fontLimits.some((limit) => nodes.has(limit.node));
  for (const other of groups.values()) if (other !== group && other.some(isLimited)) fitGroup(other, most, null);
}
