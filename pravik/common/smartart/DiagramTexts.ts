import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import { encodeBase64 } from '../base/codecs/Base64.ts';
import { CMemory } from '../base/memory/CMemory.ts';
import { CSpPr } from '../format/shape/CSpPr.ts';
import type { CParaPr } from '../formatting/paragraph/CParaPr.ts';
import type { CTextPr } from '../formatting/text/CTextPr.ts';
import type { ParaTextPr } from '../formatting/text/ParaTextPr.ts';
import { ExecuteNoHistory } from '../history/ExecuteNoHistory.ts';
import type { MemberLook } from '../shapes/objects/CGroupShape.ts';
import type { CShape } from '../shapes/objects/CShape.ts';
import { CTextBody } from '../shapes/objects/text/CTextBody.ts';
import type { DataNode } from './layout/DataNode.ts';
import {
  DiagramText,
  fitTexts,
  givenParaPr,
  hasOwnSize,
  levelCount,
  type OpenedText,
  readOpenedText,
  refitTexts,
} from './layout/fillText.ts';
import type { MeasuredTexts } from './layout/MeasuredTexts.ts';
import { type OpenedLook, takeFrame } from './layout/OpenedLook.ts';
import type { PresNode } from './layout/PresNode.ts';
import { type Point, PrSet } from './model/DataModel.ts';

/** The items whose texts a shape shows, and the item that each paragraph belongs to. */
interface ShownText {
  readonly items: readonly DataNode[];
  readonly owners: Map<Paragraph, DataNode>;
  /** How deep each item stands in the text. */
  readonly levels: ReadonlyMap<DataNode, number>;
  /** What it was in its file; null for shapes that were made here. */
  readonly opened: (OpenedText & { dress?: () => void }) | null;
}

/** What the data say of an item's text; its marks are null where the item has none. */
type SaidText = Pick<Point, 't'> & { readonly marks: Pick<PrSet, 'phldr' | 'custT'> | null };

/** What people say of how a text stands in its shape. */
export const standing = ['anchor', 'vert', 'lIns', 'tIns', 'rIns', 'bIns', 'prstTxWarp'] as const;

const idOf = ({ point }: DataNode): string => point?.getModelId() ?? '';
const keyOf = (text: ShownText | null): string => text?.items.map(idOf).join() ?? '';
const paragraphsOf = (point: Point | null): readonly Paragraph[] => (point?.t?.content.Content ?? []) as Paragraph[];

/** Paragraphs of shapes for items of which nothing is left: other layouts go on without them, until somebody writes there. */
const standIns = new WeakSet<Paragraph>();
const isStandIn = (paragraph: Paragraph): boolean => standIns.has(paragraph) && paragraph.IsEmpty();

/** The texts whose sizes were found together, and the largest size that they may have. */
export interface FittedTexts {
  readonly texts: DiagramText[];
  readonly most: number;
  /** Where shapes become higher with their texts, how high these are. */
  readonly heights: MeasuredTexts | null;
}

/** The texts of a diagram stand in its shapes, where people write, and in its data, from which others lay it out. */
export class DiagramTexts {
  private readonly nodes = new Map<string, PresNode>();
  private readonly shown = new Map<CShape, ShownText | null>();
  private readonly changed = new Set<CShape>();
  private readonly unfitted = new Set<CShape>();
  /** Shapes that were made when nothing could be measured yet. */
  private readonly unmeasured = new Set<CShape>();
  /** What the data said of the texts that were changed since. */
  private readonly came = new Map<Point, SaidText>();
  private readonly looks = new Map<CShape, Set<MemberLook | 'effects'>>();
  /** How deep paragraphs stood when another layout came. */
  private readonly left = new Map<Paragraph, number>();

  /** Shapes from a file were fitted elsewhere: their layout is carried out when somebody writes into them. */
  constructor(
    root: PresNode | null,
    private fitted: FittedTexts | null,
    private readonly look: OpenedLook | null = null,
    private readonly layOut: () => Omit<FittedTexts, 'texts'> = () => ({ most: 0, heights: null }),
  ) {
    for (const node of root?.descendants(true) ?? []) if (node.point) this.nodes.set(node.point.getModelId(), node);
    // Before somebody begins a new line there.
    for (const { shape } of fitted?.texts ?? []) this.find(shape);
  }

  /** Finds the items of a shape. Its paragraphs follow each other as theirs do, until somebody writes. */
  find(shape: CShape): ShownText | null {
    const known = this.shown.get(shape);
    if (known !== undefined) return known;
    const node = this.nodes.get(shape.modelId ?? '');
    const items = node?.textNode?.contentNodes ?? [];
    const content = shape.txBody?.content;
    const owners = new Map<Paragraph, DataNode>();
    const levels = new Map<DataNode, number>();
    const paragraphs = [...(content?.Content ?? [])] as Paragraph[];
    for (const item of items) {
      const count = item === items.at(-1) ? paragraphs.length : (item.point?.t?.content.Content.length ?? 1);
      levels.set(item, paragraphs[0]?.Pr.Lvl ?? 0);
      for (const paragraph of paragraphs.splice(0, count)) owners.set(paragraph, item);
    }
    const { look } = this;
    const isGiven = ({ point }: DataNode): boolean => point?.prSet?.custT === true;
    look?.keepSizes([...owners].flatMap(([paragraph, item]) => (isGiven(item) ? paragraph : [])));
    const opened = look && items.length && content ? readOpenedText(shape.txBody!, items, look) : null;
    const text = items.length && content ? { items, owners, levels, opened } : null;
    this.shown.set(shape, text);
    return text;
  }

  /** The paragraphs of each item that a shape shows: a new one belongs to the item before it. */
  private partsOf(shape: CShape): Map<DataNode, Paragraph[]> {
    const { items, owners } = this.find(shape)!;
    const parts = new Map<DataNode, Paragraph[]>(items.map((item) => [item, []]));
    let owner = items[0]!;
    for (const paragraph of shape.txBody!.content.Content as Paragraph[]) {
      owner = owners.get(paragraph) ?? owner;
      owners.set(paragraph, owner);
      parts.get(owner)!.push(paragraph);
    }
    return parts;
  }

  /** Others go on in these texts until the shapes of the next layout are there. */
  leave(shapes: readonly CShape[]): void {
    for (const { txBody } of shapes)
      for (const paragraph of (txBody?.content.Content ?? []) as Paragraph[])
        this.left.set(paragraph, paragraph.Pr.Lvl ?? 0);
  }

  /** How much deeper a paragraph stands by now. */
  private stepOf(paragraph: Paragraph): number {
    const level = paragraph.Pr.Lvl ?? 0;
    return level - (this.left.get(paragraph) ?? level);
  }

  /**
   * Who writes goes on in the same text, whatever shape shows it, and so do steps that are taken back later: what the shapes
   * of another layout hold comes along. What the data don't have of it will be stored.
   */
  takeOver(shapes: readonly CShape[], former: DiagramTexts | null, old: readonly CShape[]): void {
    const contents = new Map<string, CTextBody['content']>();
    const parts = new Map<string, Paragraph[]>();
    for (const shape of old) {
      const text = former?.find(shape);
      if (!text) continue;
      const own = former!.partsOf(shape);
      if (text.opened) text.opened.dress = undress(own, text.opened);
      for (const [item, paragraphs] of own) parts.set(idOf(item), paragraphs.every(isStandIn) ? [] : paragraphs);
      contents.set(keyOf(text), shape.txBody!.content);
    }
    // Where an item has come or gone, the text with the same first one goes on.
    const kept = new Set(shapes.map((shape) => keyOf(this.find(shape))));
    const changed = [...contents].filter(([key]) => !kept.has(key));
    const begun = new Map(changed.map(([key, content]) => [key.split(',')[0], content]));
    for (const shape of shapes) {
      const text = this.find(shape);
      if (!text) continue;
      const body = shape.txBody!;
      const own = [...this.partsOf(shape)].map(([item, made]) => [item, parts.get(idOf(item)) ?? made] as const);
      const first = idOf(text.items[0]!);
      const content = contents.get(keyOf(text));
      const taken = own.flatMap(([, paragraphs]) => paragraphs);
      if (content) body.takeContent(content);
      else if (taken.length) {
        body.takeContent(begun.get(first) ?? body.content);
        begun.delete(first);
        fill(body.content, taken);
      } else for (const paragraph of body.content.Content as Paragraph[]) standIns.add(paragraph);
      let isChanged = own.some(([{ point }, paragraphs]) => lookOf(paragraphs) !== lookOf(paragraphsOf(point)));
      // Paragraphs that are gone keep their items: steps that are taken back bring them again.
      for (const [item, paragraphs] of own)
        for (const paragraph of paragraphs) {
          text.owners.set(paragraph, item);
          const step = former?.stepOf(paragraph) ?? 0;
          const level = text.levels.get(item)! + step;
          if (step) isChanged = true;
          paragraph.Set_PresentationLevel(Math.min(Math.max(level, 0), levelCount - 1));
        }
      if (isChanged) this.note(shape);
      text.opened?.dress?.();
      body.dropCompiledText();
      shape.recalcText();
    }
  }

  /** The item that a paragraph shows, or else the first of its shape. */
  itemAt(shape: CShape, paragraph: object | null): string | null {
    const text = this.find(shape);
    return (text?.owners.get(paragraph as Paragraph) ?? text?.items[0])?.point?.getModelId() ?? null;
  }

  /** The shape that shows an item, and the paragraph where that begins. */
  placeOf(shapes: Iterable<CShape>, id: string): { shape: CShape; paragraph: Paragraph } | null {
    for (const shape of shapes)
      for (const [item, [paragraph]] of this.find(shape) ? this.partsOf(shape) : [])
        if (paragraph && idOf(item) === id) return { shape, paragraph };
    return null;
  }

  note(shape: CShape): void {
    if (!this.find(shape)) return;
    this.look?.noteNew(shape);
    this.changed.add(shape);
    // Who sees all at once finds the same sizes as who has seen one text after the other.
    this.unfitted.delete(shape);
    this.unfitted.add(shape);
  }

  fitLater(shapes: readonly CShape[]): void {
    for (const shape of shapes) if (this.find(shape)) this.unmeasured.add(shape);
    for (const text of this.fitted?.texts ?? []) text.forgetSizes(true);
  }

  /** The letters, or what surrounds them, take another room: as in a new layout, all texts are measured once more. */
  fitAnew(shapes: readonly CShape[]): void {
    if (!this.look) this.fitLater(shapes);
  }

  get isUnfitted(): boolean {
    return this.unfitted.size + this.unmeasured.size > 0;
  }

  /** Whether all that was written into the shapes of a file is taken back: then they look as they did there. */
  isAsOpened(shapes: readonly CShape[]): boolean {
    this.fitted ??= this.readTexts(shapes);
    if (!this.look?.comesBack(this.fitted.texts)) return false;
    if (this.fitted.heights) this.fitted.heights.shown = null;
    this.unfitted.clear();
    return true;
  }
  /** Whether shapes grow with what was written, so that all find other places. */
  get isGrowing(): boolean {
    return this.fitted!.heights !== null;
  }

  /**
   * Shapes that grow with their texts take over the places and the letters that the same ones have in a new layout; there is
   * none where all has its room as before.
   */
  follow(shapes: readonly CShape[], layOut: (heights: MeasuredTexts) => readonly CShape[]): void {
    const { texts, heights } = this.fitted!;
    if (this.unmeasured.size) heights!.forget();
    this.unmeasured.clear();
    this.unfitted.clear();
    const twins = new Map(layOut(heights!).map((twin) => [twin.modelId, twin]));
    for (const shape of shapes) {
      const twin = twins.get(shape.modelId);
      if (!twin) continue;
      takeFrame(shape.spPr!.xfrm!, twin.spPr!.xfrm!);
      if (twin.txXfrm) shape.setTxXfrm(twin.txXfrm.createDuplicate());
      const text = texts.find((one) => one.shape === shape);
      if (text && twin.txBody) text.follow(twin.txBody);
      shape.addToRecalculate();
    }
  }

  /** Lets the letters around those that were written fit again; says whether any got another size. */
  fit(): boolean {
    const { texts, most } = this.fitted!;
    const sizes = texts.map(({ size }) => size);
    // As in the diagram of who has written since: that was laid out before, and had room for other words.
    const isLate = this.unmeasured.size > 0;
    if (isLate) fitTexts(texts, most);
    this.unmeasured.clear();
    for (const shape of this.unfitted) {
      const edited = texts.find((text) => text.shape === shape);
      if (edited) refitTexts(texts, edited, most);
    }
    this.unfitted.clear();
    const resized = texts.filter(({ size }, index) => size !== sizes[index]);
    for (const { shape } of resized) shape.addToRecalculate();
    return resized.length > 0;
  }

  private readTexts(shapes: readonly CShape[]): FittedTexts {
    const layout = this.layOut();
    const texts = shapes.flatMap((shape) => {
      const text = this.nodes.get(shape.modelId ?? '')?.textNode;
      const shown = text && this.find(shape);
      const color = shape.txBody?.lstStyle?.levels[0]?.DefaultRunPr?.Unifill ?? null;
      return shown ? new DiagramText(shape, text, shown.items, color, shown.opened) : [];
    });
    return { texts, ...layout };
  }

  /** Whether the layout places a shape, so that people can place it otherwise. What joins others follows them. */
  isPlaced({ modelId }: CShape): boolean {
    const node = this.nodes.get(modelId ?? '');
    return node?.shape?.isDrawn === true && !node.shape.isConnector;
  }

  pointOf({ modelId }: CShape): Point | null {
    return this.nodes.get(modelId ?? '')?.point ?? null;
  }
  isPicturePlace({ modelId }: CShape): boolean {
    return this.nodes.get(modelId ?? '')?.shape?.blipPhldr === true;
  }
  /** What a shape stands for in any layout: an item's picture, and the item whose text it begins with. */
  subjectsOf({ modelId }: CShape): string[] {
    const node = this.nodes.get(modelId ?? '');
    const pictures = node?.shape?.blipPhldr ? [`${idOf(node.context)} picture`] : [];
    return [...pictures, ...(node?.textNode?.contentNodes ?? []).slice(0, 1).map(idOf)];
  }

  /** Somebody has taken the fill from the shape: it is not the layout that has none for it. */
  hasLostFill({ modelId }: CShape): boolean {
    const node = this.nodes.get(modelId ?? '');
    return [node?.contentNodes[0]?.point, node?.point].some((point) => point?.spPr?.hasNoFill());
  }

  noteLook(shape: CShape, part: MemberLook | 'effects'): void {
    const parts = this.looks.get(shape) ?? new Set();
    this.looks.set(shape, parts.add(part));
  }

  get isChanged(): boolean {
    return this.changed.size + this.looks.size > 0;
  }

  /** Brings what was written into the data. */
  store(): void {
    for (const shape of this.changed) ExecuteNoHistory(() => this.storeText(shape), this, []);
    this.changed.clear();
    for (const [shape, parts] of this.looks) ExecuteNoHistory(() => this.storeLook(shape, parts), this, []);
    this.looks.clear();
  }

  private storeLook({ modelId, spPr }: CShape, parts: ReadonlySet<MemberLook | 'effects'>): void {
    const point = this.nodes.get(modelId ?? '')?.point;
    if (!point || !spPr) return;
    const own = point.spPr?.createDuplicate() ?? new CSpPr();
    if (parts.has('Fill')) own.setFill(spPr.Fill?.createDuplicate() ?? null);
    if (parts.has('ln')) own.setLn(spPr.ln?.createDuplicate() ?? null);
    if (parts.has('geometry')) own.setGeometry(spPr.geometry?.createDuplicate() ?? null);
    if (parts.has('effects')) own.setEffectProps(spPr.effectProps?.createDuplicate() ?? null);
    point.setSpPr(own);
  }

  private storeText(shape: CShape): void {
    const { opened } = this.find(shape)!;
    for (const [{ point }, own] of this.partsOf(shape)) {
      if (!point) continue;
      const { t, prSet } = point;
      const marks = prSet && { phldr: prSet.phldr ?? null, custT: prSet.custT ?? null };
      const came = this.came.get(point) ?? { t, marks };
      this.came.set(point, came);
      storeParagraphs(point, own, opened);
      // Files say more of a text than is kept of one that was written here.
      if (!isSameText(came.t, point.t)) continue;
      point.setT(came.t);
      if (!came.marks) {
        point.setPrSet(null);
        continue;
      }
      point.prSet?.setPhldr(came.marks.phldr);
      point.prSet?.setCustT(came.marks.custT);
    }
  }
}

function runsOf(paragraphs: readonly Paragraph[]): ParaRun[] {
  const runs: ParaRun[] = [];
  for (const paragraph of paragraphs) paragraph.CheckRunContent((run: ParaRun) => !runs.push(run));
  return runs;
}

/** What the data hold of the look of letters. */
function dataLook(look: CTextPr, isOwnSize: boolean): CTextPr {
  const { Bold, Italic, FontSize } = look;
  // Letters of all scripts look alike here.
  const alike = { BoldCS: Bold, ItalicCS: Italic, FontSizeCS: isOwnSize ? FontSize : undefined };
  return Object.assign(look.createDuplicateForSmartArt({ custT: isOwnSize }), alike);
}

/** Tells texts with their looks apart, however they are parted into runs. */
function lookOf(paragraphs: readonly Paragraph[]): string {
  const writer = new CMemory();
  return paragraphs
    .map((paragraph) => {
      let last = '';
      return runsOf([paragraph])
        .map((run) => {
          const text = run.GetText();
          writer.pos = 0;
          // What only files know is nothing that people change.
          Object.assign(dataLook(run.Pr, true), { kept: undefined }).Write_ToBinary(writer);
          const look = text && encodeBase64(writer.data, 0, writer.pos, true);
          const isNew = look !== '' && look !== last;
          if (isNew) last = look;
          return (isNew ? look : '') + text;
        })
        .join('');
    })
    .join('\n');
}

function isSameText(one: CTextBody | null, other: CTextBody | null): boolean {
  if (!one || !other) return (one ?? other)?.content.IsEmpty() ?? true;
  const [own, others] = [one.content.Content, other.content.Content] as [Paragraph[], Paragraph[]];
  const isSame = own.length === others.length && lookOf(own) === lookOf(others);
  return isSame && own.every(({ Pr }, index) => Pr.Is_Equal(others[index]!.Pr));
}

/** Texts of a file look as its layout has made them: in another one, as the data say. Answers what gives their looks back. */
function undress(parts: ReadonlyMap<DataNode, readonly Paragraph[]>, opened: OpenedText): () => void {
  const changed: (readonly [run: ParaRun, before: CTextPr, now: CTextPr])[] = [];
  const placed: (readonly [paragraph: Paragraph, before: CParaPr, now: CParaPr])[] = [];
  const marks: (readonly [mark: ParaTextPr, before: CTextPr, now: CTextPr])[] = [];
  for (const [{ point }, paragraphs] of parts) {
    const [runs, inData] = [runsOf(paragraphs), runsOf(paragraphsOf(point))];
    for (const [index, run] of runs.entries()) {
      const { Pr: before } = run;
      run.Pr = dataLook(runs.length === inData.length ? inData[index]!.Pr : before, hasOwnSize(run, opened));
      changed.push([run, before, run.Pr]);
    }
    for (const [index, paragraph] of paragraphs.entries()) {
      const { Pr: before } = paragraph;
      paragraph.Pr = givenParaPr(paragraph, paragraphsOf(point)[index]?.Pr, opened);
      paragraph.Pr.Lvl = before.Lvl;
      placed.push([paragraph, before, paragraph.Pr.Copy()]);
      // The mark of a paragraph says how large its line is while nothing stands there.
      const { TextPr: mark } = paragraph;
      const { Value: look } = mark;
      if (look.FontSize === undefined || opened.look.hasOwnSize(mark)) continue;
      mark.Value = Object.assign(look.Copy(), { FontSize: undefined, FontSizeCS: undefined });
      marks.push([mark, look, mark.Value]);
    }
  }
  return () => {
    for (const [run, before, now] of changed) if (run.Pr.Is_Equal(now)) run.Pr = before;
    for (const [paragraph, before, now] of placed) if (paragraph.Pr.Is_Equal(now)) paragraph.Pr = before;
    for (const [mark, before, now] of marks) if (mark.Value.Is_Equal(now)) mark.Value = before;
  };
}

function fill(content: CTextBody['content'], paragraphs: readonly Paragraph[]): void {
  // Meanwhile they may have stood in another shape.
  const isSame = (paragraph: Paragraph, index: number): boolean =>
    content.Content[index] === paragraph && paragraph.Parent === content;
  if (paragraphs.length === content.Content.length && paragraphs.every(isSame)) return;
  content.Internal_Content_RemoveAll();
  for (const [index, paragraph] of paragraphs.entries()) content.Internal_Content_Add(index, paragraph, false);
  content.CurPos.ContentPos = Math.min(content.CurPos.ContentPos, paragraphs.length - 1);
}

function markOwnSize(point: Point, isSized: boolean): void {
  if (isSized === (point.prSet?.custT === true)) return;
  if (!point.prSet) point.setPrSet(new PrSet());
  point.prSet!.setCustT(isSized || null);
}

/** The data hold the letters with what people gave them. What the layout gives to a shape stays there. */
function storeParagraphs(point: Point, paragraphs: readonly Paragraph[], opened: OpenedText | null): void {
  const before = point.t;
  const isWritten = paragraphs.some((paragraph) => !paragraph.IsEmpty());
  // Letters to which somebody has given a size keep it. Those of another program's layout have sizes as well.
  const isSized = (run: ParaRun): boolean => isWritten && hasOwnSize(run, opened);
  markOwnSize(point, runsOf(paragraphs).some(isSized));
  const body = new CTextBody();
  if (before?.bodyPr) body.setBodyPr(before.bodyPr.createDuplicate());
  if (before?.lstStyle) body.setLstStyle(before.lstStyle.createDuplicate());
  const { content } = body;
  if (paragraphs.length) content.Internal_Content_RemoveAll();
  for (const [index, paragraph] of paragraphs.entries()) {
    const copy = paragraph.Copy(content) as Paragraph;
    const old = before?.content.Content[index] as Paragraph | undefined;
    copy.Pr = givenParaPr(paragraph, old?.Pr, opened);
    // Copies may end with an empty run more. Of letters that came with a file, only these themselves are known.
    const known = opened ? runsOf([paragraph]) : [];
    for (const [at, run] of runsOf([copy]).entries()) run.Pr = dataLook(run.Pr, isSized(known[at] ?? run));
    content.Internal_Content_Add(index, copy, false);
  }
  // Whoever has seen others write and delete something saves the same as who has not.
  const isPlaced = standing.some((name) => (before?.bodyPr?.[name] ?? null) !== null);
  point.setT(isWritten || isPlaced ? body : null);
  const { phldr, phldrT } = point.prSet ?? {};
  if (isWritten && phldr) point.prSet!.setPhldr(null);
  // Who takes out all that stands there is asked for a text again.
  if (!isWritten && !phldr && phldrT) point.prSet!.setPhldr(true);
}
