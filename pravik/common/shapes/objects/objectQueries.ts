import type { CDocumentContent } from '../../../word/content/CDocumentContent.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import { historyitem_type_ChartSpace } from '../../base/codes/objectTypes.ts';
import { TYPE_KIND } from '../../base/codes/placeholders.ts';
import { editor } from '../../base/globals.ts';
import { methodsOf } from '../../base/methods.ts';
import { translateManager } from '../../base/translateManager.ts';
import type { CT_Hyperlink } from '../../format/CT_Hyperlink.ts';
import type { CBlipFill } from '../../format/fills/CBlipFill.ts';
import type { CShapeStyle } from '../../format/shape/CShapeStyle.ts';
import { getParaDrawing } from '../../format/shape/getParaDrawing.ts';
import type { CNvPr } from '../../format/shape/nonVisual.ts';
import { normalizeRotate } from '../../format/shape/rotation.ts';
import type { Rect } from '../../graphics/types.ts';
import type { Point } from '../../smartart/model/DataModel.ts';
import { close } from '../geometry/commands.ts';
import type { CGraphicObjectBase } from './CGraphicObjectBase.ts';

/** The names of drawings that a morph between slides is to pair begin with it. */
export const OBJECT_MORPH_MARKER = '!!';

/** What only some kinds of drawings have. */
interface Optional {
  blipFill?: CBlipFill | null;
  setBlipFill?(fill: CBlipFill | null): void;
  readonly spTree?: readonly CGraphicObjectBase[];
  style?: CShapeStyle | null;
  setStyle?(style: CShapeStyle | null): void;
}

/** The characters of a paragraph. */
export function textOf(paragraph: Paragraph): string {
  let text = '';
  paragraph.CheckRunContent((run) => {
    for (const element of run.Content) {
      const code = element.GetCodePoint();
      if (element.IsText() && code) text += String.fromCodePoint(code);
      else if (element.IsSpace() || element.IsTab() || element.IsBreak()) text += ' ';
    }
    return false;
  });
  return text;
}

/**
 * What is said of a drawing. In a text, its place there says it, and nothing where the drawing only looks nice: a picture
 * itself often has the name of the file that it came from.
 */
const wordsAbout = (drawing: CGraphicObjectBase): CNvPr | null =>
  (drawing.group ? null : getParaDrawing(drawing)?.docPr) ?? drawing.getCNvProps();

/** What a drawing tells of itself, and small changes that all kinds take alike. */
export const objectQueries = methodsOf<CGraphicObjectBase>()({
  /** The text in the drawing. */
  getDocContent(): CDocumentContent | null {
    return null;
  },

  getContentText(): string {
    const texts: string[] = [];
    for (const paragraph of this.getDocContent()?.GetAllParagraphs({ All: true }) ?? []) texts.push(textOf(paragraph));
    return texts.join(' ').trim();
  },

  getTitle(): string {
    return wordsAbout(this)?.title ?? '';
  },

  getDescription(): string {
    return wordsAbout(this)?.descr ?? '';
  },

  /** Where a click on it leads. */
  getClickLink(): CT_Hyperlink | null {
    const own = this.getCNvProps()?.hlinkClick;
    return own ?? (this.group ? null : getParaDrawing(this)?.docPr.hlinkClick) ?? null;
  },

  getOwnName(): string {
    return this.getCNvProps()?.name ?? '';
  },

  getObjectName(): string {
    return this.getOwnName() || this.getTypeName();
  },

  /** The drawing's number in the file. */
  getFormatId(): number | null {
    return this.getCNvProps()?.id ?? null;
  },

  /** What a screen reader says. */
  getSpeechDescription(): string {
    return [
      translateManager.getValue(this.getTypeName()),
      this.getContentText() || this.parent?.promptOf?.(this),
      this.getTitle(),
      this.getDescription(),
    ]
      .filter((text, index) => index === 0 || text)
      .join(' ');
  },

  /** The part of the page outside of which the drawing is not seen. */
  getClipRect(): Rect | null {
    return this.group ? null : (getParaDrawing(this)?.GetClipRect() ?? null);
  },

  /** An animation that runs hides the drawing. */
  checkHiddenInAnimation(): boolean {
    return false;
  },

  getMacroOwnOrGroup(): string | null {
    const { spTree } = this as Optional;
    if (!this.isGroup() || !spTree) return this.macro || null;
    const first = spTree[0]?.getMacroOwnOrGroup() ?? null;
    return first && spTree.every((member) => member.getMacroOwnOrGroup() === first) ? first : null;
  },

  /** The members of a group all get it. */
  assignMacro(guid: string | null): void {
    const { spTree } = this as Optional;
    if (!this.isGroup() || !spTree) this.setMacro(guid);
    else for (const member of spTree) member.assignMacro(guid);
  },

  /** Gives pictures their new ids. */
  Reassign_ImageUrls(ids: Readonly<Record<string, string>>): void {
    const own = this as Optional;
    const id = own.blipFill?.RasterImageId;
    if (id && own.setBlipFill && Object.hasOwn(ids, id)) {
      const fill = own.blipFill!.createDuplicate();
      fill.setRasterImageId(ids[id]);
      own.setBlipFill(fill);
    }
    const fill = this.spPr?.Fill?.reassignImageUrl(ids);
    if (fill) this.spPr!.setFill(fill);
    const line = this.spPr?.ln?.reassignImageUrl(ids);
    if (line) this.spPr!.setLn(line);
    for (const member of own.spTree ?? []) member.Reassign_ImageUrls(ids);
  },

  /** Whether a part of the outline has ends, where marks can stand. */
  canChangeArrows(): boolean {
    const paths = this.spPr?.geometry?.pathLst ?? [];
    return paths.some((path) => !path.ArrPathCommandInfo.some(({ id }) => id === close));
  },

  /** Whether a fill would show anywhere: not on one straight line. */
  canHaveFill(): boolean {
    const paths = this.spPr?.geometry?.pathLst ?? [];
    return !paths.length || paths.some(({ fill, ArrPathCommandInfo: { length } }) => fill !== 'none' && length > 2);
  },

  /** Takes the look of another drawing. */
  pasteDrawingFormatting(source?: CGraphicObjectBase | null): void {
    const own = this as Optional;
    if (!source || !this.spPr || !own.setStyle) return;
    if (source.spPr) {
      this.spPr.setFill(source.getCompiledFill());
      this.spPr.setLn(source.getCompiledLine()?.createDuplicate() ?? null);
    } else {
      this.setSpPr(null);
    }
    // Charts know their styles by numbers.
    if (this.getObjectType() !== historyitem_type_ChartSpace)
      own.setStyle(source.getCompiledStyle()?.createDuplicate() ?? null);
  },

  /** The number of the slide; −1 without one. */
  getParentNum(): number {
    const { parent } = this;
    if (!parent) return -1;
    if (typeof parent.num === 'number') return parent.num;
    const document = editor?.WordControl?.m_oLogicDocument as
      | { GetSlideIndex?(slide: object): number }
      | null
      | undefined;
    return document?.GetSlideIndex?.(parent) ?? -1;
  },

  isOnNotes(): boolean {
    return this.parent?.kind === TYPE_KIND.NOTES || this.parent?.kind === TYPE_KIND.NOTES_MASTER;
  },

  /** The point of a diagram's data that the drawing shows. */
  getSmartArtShapePoint(): Point | null {
    return this.getKeeper()?.pointOf(this) ?? null;
  },

  /** Whether a drawing of a diagram still waits for its picture; undefined outside of diagrams. */
  isActiveBlipFillPlaceholder(): boolean | undefined {
    return this.isObjectInSmartArt() ? this.getKeeper()?.takesPicture(this) : undefined;
  },

  /** The turn of a diagram's shape without what the user has turned it. */
  getDefaultRotSA(): number | undefined {
    if (!this.isObjectInSmartArt()) return undefined;
    const turned = this.getSmartArtShapePoint()?.prSet?.custAng;
    return normalizeRotate(turned ? (this.spPr?.xfrm?.rot ?? 0) - turned : this.rot);
  },

  /** Pairs the drawing with one of the next slide: the user has given both the same marked name. */
  compareForMorph(other: CGraphicObjectBase, candidate: CGraphicObjectBase | null): CGraphicObjectBase | null {
    if (candidate) return candidate;
    const name = this.getOwnName();
    const isPair =
      this.getObjectType() === other.getObjectType() &&
      name.startsWith(OBJECT_MORPH_MARKER) &&
      name === other.getOwnName();
    return isPair ? other : null;
  },
});
