import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import { CSpPr } from '../format/shape/CSpPr.ts';
import { ExecuteNoHistory } from '../history/ExecuteNoHistory.ts';
import type { CShape } from '../shapes/objects/CShape.ts';
import { CTextBody } from '../shapes/objects/CTextBody.ts';
import type { DataNode } from './layout/DataNode.ts';
import type { PresNode } from './layout/PresNode.ts';
import type { Point } from './model/DataModel.ts';

/** The items whose texts a shape shows, and the item that each paragraph belongs to. */
interface ShownText {
  readonly items: readonly DataNode[];
  readonly owners: Map<Paragraph, DataNode>;
}

/** The texts of a diagram stand in its shapes, where people write, and in its data, from which others lay it out. */
export class DiagramTexts {
  private readonly nodes = new Map<string, PresNode>();
  private readonly shown = new Map<CShape, ShownText | null>();
  private readonly changed = new Set<CShape>();
  private readonly looks = new Map<CShape, Set<'Fill' | 'ln'>>();

  constructor(root: PresNode | null) {
    for (const node of root?.descendants(true) ?? []) if (node.point) this.nodes.set(node.point.getModelId(), node);
  }

  /** Finds the items of a shape. Its paragraphs follow each other as theirs do, until somebody writes. */
  find(shape: CShape): ShownText | null {
    const known = this.shown.get(shape);
    if (known !== undefined) return known;
    const node = this.nodes.get(shape.modelId ?? '');
    const items = node?.textNode?.contentNodes ?? [];
    const content = shape.txBody?.content;
    const text: ShownText | null = items.length && content ? { items, owners: new Map() } : null;
    const paragraphs = [...(content?.Content ?? [])] as Paragraph[];
    for (const item of text?.items ?? []) {
      const count = item === items.at(-1) ? paragraphs.length : (item.point?.t?.content.Content.length ?? 1);
      for (const paragraph of paragraphs.splice(0, count)) text!.owners.set(paragraph, item);
    }
    this.shown.set(shape, text);
    return text;
  }

  /** The item that a paragraph shows, or else the first of its shape. */
  itemAt(shape: CShape, paragraph: object | null): string | null {
    const text = this.find(shape);
    return (text?.owners.get(paragraph as Paragraph) ?? text?.items[0])?.point?.getModelId() ?? null;
  }

  /** The shape that shows an item, and the paragraph where that begins. */
  placeOf(shapes: Iterable<CShape>, id: string): { shape: CShape; paragraph: Paragraph } | null {
    for (const shape of shapes)
      for (const [paragraph, item] of this.find(shape)?.owners ?? [])
        if (item.point?.getModelId() === id) return { shape, paragraph };
    return null;
  }

  note(shape: CShape): void {
    if (this.find(shape)) this.changed.add(shape);
  }

  isPicturePlace({ modelId }: CShape): boolean {
    return this.nodes.get(modelId ?? '')?.shape?.blipPhldr === true;
  }

  noteLook(shape: CShape, part: 'Fill' | 'ln'): void {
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

  private storeLook({ modelId, spPr }: CShape, parts: ReadonlySet<'Fill' | 'ln'>): void {
    const point = this.nodes.get(modelId ?? '')?.point;
    if (!point || !spPr) return;
    const own = point.spPr?.createDuplicate() ?? new CSpPr();
    if (parts.has('Fill')) own.setFill(spPr.Fill?.createDuplicate() ?? null);
    if (parts.has('ln')) own.setLn(spPr.ln?.createDuplicate() ?? null);
    point.setSpPr(own);
  }

  private storeText(shape: CShape): void {
    const { items, owners } = this.find(shape)!;
    const paragraphs = new Map<DataNode, Paragraph[]>(items.map((item) => [item, []]));
    let owner = items[0]!;
    // A new paragraph belongs to the item before it.
    for (const paragraph of shape.txBody!.content.Content as Paragraph[]) {
      owner = owners.get(paragraph) ?? owner;
      owners.set(paragraph, owner);
      paragraphs.get(owner)!.push(paragraph);
    }
    for (const [{ point }, own] of paragraphs) if (point) storeParagraphs(point, own);
  }
}

/** The data hold the letters with what people gave them. What the layout gives to a shape stays there. */
function storeParagraphs(point: Point, paragraphs: readonly Paragraph[]): void {
  const before = point.t;
  const isOwnSize = point.prSet?.custT === true;
  const body = new CTextBody();
  if (before?.bodyPr) body.setBodyPr(before.bodyPr.createDuplicate());
  if (before?.lstStyle) body.setLstStyle(before.lstStyle.createDuplicate());
  const { content } = body;
  if (paragraphs.length) content.Internal_Content_RemoveAll();
  for (const [index, paragraph] of paragraphs.entries()) {
    const copy = paragraph.Copy(content) as Paragraph;
    const old = before?.content.Content[index] as Paragraph | undefined;
    copy.Pr = old ? old.Pr.Copy() : new (copy.Pr.constructor as new () => typeof copy.Pr)();
    copy.CheckRunContent((run: ParaRun) => {
      const { Bold, Italic, FontSize } = run.Pr;
      run.Pr = run.Pr.createDuplicateForSmartArt({ custT: isOwnSize });
      // Letters of all scripts look alike here.
      Object.assign(run.Pr, { BoldCS: Bold, ItalicCS: Italic, FontSizeCS: isOwnSize ? FontSize : undefined });
      return false;
    });
    content.Internal_Content_Add(index, copy, false);
  }
  point.setT(body);
  const isWritten = paragraphs.some((paragraph) => !paragraph.IsEmpty());
  if (isWritten && point.prSet?.phldr) point.prSet.setPhldr(null);
}
