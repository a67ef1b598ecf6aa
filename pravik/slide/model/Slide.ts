/*
 * Holds one slide of a presentation: its settings, its layout and notes, its comments, and the
 * controller for work with its drawings. Recorded values are set in two steps: a change with the
 * old and the new value goes to `History`, if that takes changes, and then the field is assigned.
 * Theme and colours are reached from the slide through its layout and the layout's master. The
 * drawings lie in `cSld.spTree` and come and go through the base class, which records that.
 * Screen, cursor and interface are the business of `presentation`, and without one such calls do
 * nothing or give a neutral value.
 */
import {
  historyitem_Slide_FileId,
  historyitem_Slide_Layout,
  historyitem_Slide_LinkPlace,
  historyitem_Slide_Notes,
  historyitem_Slide_Show,
  historyitem_Slide_ShowMasterPhAnim,
  historyitem_Slide_ShowMasterSp,
} from '../../common/base/codes/historyItems.ts';
import { historyitem_type_Slide } from '../../common/base/codes/objectTypes.ts';
import { TYPE_KIND } from '../../common/base/codes/placeholders.ts';
import { editor, History } from '../../common/base/globals.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { Keeping } from '../../common/base/records/keptItems.ts';
import { bool, long } from '../../common/base/records/kinds.ts';
import { RecordedFields, type RecordedMembers, recorded } from '../../common/format/base/recordedFields.ts';
import { CT_Hyperlink } from '../../common/format/CT_Hyperlink.ts';
import type { CUniFill } from '../../common/format/fills/CUniFill.ts';
import { IsHiddenObj } from '../../common/format/shape/nonVisual.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import { objectById } from '../../common/history/changes/objectKinds.ts';
import { paintWithPictures } from '../../common/images/paintWithPictures.ts';
import { putInOrder } from '../../common/interaction/commands/stacking.ts';
import { DrawingObjectsController } from '../../common/interaction/DrawingObjectsController.ts';
import type { DrawingSurface, SnapLines } from '../../common/interaction/DrawingSurface.ts';
import { Placeholders } from '../../common/interaction/placeholders/Placeholders.ts';
import type { Contour } from '../../common/shapes/create/contours.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { textsOf } from '../../common/shapes/objects/text/drawingTexts.ts';
import type { ParentObjects } from '../../common/shapes/objects/types.ts';
import type { CDocumentContentBase } from '../../word/content/CDocumentContentBase.ts';
import { CChangesSlideComments } from '../comments/CChangesSlideComments.ts';
import {
  type CommentAuthor,
  loadComments,
  type SlideComment,
  type StoredComment,
  storeComments,
} from '../comments/slideComments.ts';
import { GuideMarks } from '../guides/GuideMarks.ts';
import { TrackGuideState } from '../guides/TrackGuideState.ts';
import { GdPosToMm } from '../guides/ViewProperties.ts';
import { buttonJumps, jumpAction } from '../show/slideLinks.ts';
import { addCustomPath } from '../timing/customPath.ts';
import type { CNotes } from './CNotes.ts';
import type { FormerPlaces } from './formerPlaces.ts';
import { emptyPlaceholders } from './placeholderButtons.ts';
import { promptOf } from './placeholderPrompts.ts';
import { SlideBase } from './SlideBase.ts';
import type { SlideLayout } from './SlideLayout.ts';

const table = {
  /** False hides the slide from the show. */
  show: recorded(historyitem_Slide_Show, bool),
  showMasterPhAnim: recorded(historyitem_Slide_ShowMasterPhAnim, bool),
  /** Whether the drawings of layout and master are seen. */
  showMasterSp: recorded(historyitem_Slide_ShowMasterSp, bool),
};
const fields = new RecordedFields(table);
/**
 * Assigns the field and does not call `setNotes`, so applying a change adds no further one. A
 * missing value becomes null, the only form of "none" that the field knows.
 */
const CChangesSlideNotes = propertyChange(historyitem_Slide_Notes, objectById<CNotes>(), (slide: Slide, notes) => {
  slide.notes = notes ?? null;
});
/**
 * Changes only the field. What follows for the drawings is done by `Refresh_RecalcData`, which
 * picks out this type.
 */
const CChangesSlideLayout = propertyChange(
  historyitem_Slide_Layout,
  objectById<SlideLayout>(),
  (slide: Slide, layout) => {
    slide.Layout = layout ?? null;
  },
);
const CChangesSlideLinkPlace = propertyChange(historyitem_Slide_LinkPlace, long, (slide: Slide, place) => {
  slide.linkPlace = place ?? null;
});

const CChangesSlideFileId = propertyChange(historyitem_Slide_FileId, long, (slide: Slide, id) => {
  slide.fileId = id ?? null;
});

/**
 * Merges with the class to give it the types of the recorded members. Their setters come at run
 * time from `addSetters`, below the class.
 */
export interface Slide extends RecordedMembers<typeof table> {}

export class Slide extends SlideBase implements DrawingSurface {
  readonly kind = TYPE_KIND.SLIDE;
  Layout: SlideLayout | null = null;
  notes: CNotes | null = null;
  /** The page that its notes get with their first letter. Where people share the presentation, it is there before. */
  emptyNotes: CNotes | null = null;
  /** The page without a text that it stands for there. */
  notesBefore: CNotes | null = null;
  comments: readonly SlideComment[] = [];
  /** The same as files have them. */
  writecomments: StoredComment[] & Keeping = [];
  /** The number by which sections of the file know the slide. */
  fileId: number | null = null;
  /** The place that the slide had when the file was opened: links to it name that, wherever it stands now. */
  linkPlace: number | null = null;
  /** How its placeholders stood under the layouts that it had before. */
  readonly formerPlaces: FormerPlaces = new WeakMap();
  /**
   * Gets the slide while its fields are still being set: those of the base class and those above
   * are there, `hasRubberBand` is not yet.
   */
  readonly graphicObjects = new DrawingObjectsController(this);

  constructor() {
    super();
    // Unset is not the same as false: painting leaves out the drawings of layout or master only
    // where false is said.
    fields.unset(this);
    const { graphicObjects } = this;
    graphicObjects.marks.add(new GuideMarks(this));
    // A function, so that the placeholders are looked up among the drawings of the moment and not
    // those at construction, when there are none.
    graphicObjects.marks.add(new Placeholders(graphicObjects, () => emptyPlaceholders(this.getDrawingObjects())));
  }

  setLinkPlace(place: number | null): void {
    // Has to come before the assignment, since it takes the old value from the field. The other
    // setters keep the same order.
    if (History.CanAddChanges()) History.Add(new CChangesSlideLinkPlace(this, this.linkPlace, place));
    this.linkPlace = place;
  }

  /** Takes the place of a slide that is gone: links, custom shows and sections that knew that one know this one. */
  standFor({ linkPlace, fileId }: Slide): void {
    // The other slide keeps its numbers, so it must not stay beside this one: two slides would
    // then have the same place and the same file number.
    this.setLinkPlace(linkPlace);
    if (History.CanAddChanges()) History.Add(new CChangesSlideFileId(this, this.fileId, fileId));
    this.fileId = fileId;
  }

  /**
   * The base class writes and reads the layout by this name. Setting it records nothing and tells
   * no drawing, unlike `setLayout`.
   */
  protected get basis(): SlideLayout | null {
    return this.Layout;
  }
  protected set basis(layout: SlideLayout | null) {
    this.Layout = layout;
  }

  override getObjectType(): number {
    return historyitem_type_Slide;
  }

  /**
   * Without a layout there is no master and no theme either, so users have to cope with null for
   * all three.
   */
  getParentObjects(): ParentObjects {
    const { Layout } = this;
    const master = Layout?.Master ?? null;
    return { theme: master?.Theme ?? null, slide: this, layout: Layout, master };
  }

  /**
   * The nearest one wins: the layout's own, then the master's by way of the layout. The slide's
   * own background is asked for before this, in `backgroundFill`.
   */
  override get inheritedBackground(): CUniFill | null {
    return this.Layout?.ownBackground ?? this.Layout?.inheritedBackground ?? null;
  }

  /**
   * The copy shares the layout and has it before the base class adds drawings, so the theme can be
   * found by then. Notes and comments are duplicated. `linkPlace` and `fileId` stay behind, so
   * links and sections go on meaning the original.
   */
  override fillObject(copy: this): void {
    copy.Layout = this.Layout;
    super.fillObject(copy);
    fields.copy(this, copy);
    const { writtenNotes } = this;
    if (writtenNotes) copy.setNotes(writtenNotes.createDuplicate());
    if (this.comments.length) copy.setComments(this.comments.map((comment) => comment.createDuplicate()));
  }

  /** Makes the slide after another layout, with whose master it gets another theme, too. */
  setLayout(layout: SlideLayout | null): void {
    if (History.CanAddChanges()) History.Add(new CChangesSlideLayout(this, this.Layout, layout));
    this.Layout = layout;
    this.onLookChanged();
  }

  /**
   * Must run after the layout is assigned, because the drawings reach their theme through it.
   */
  private onLookChanged(): void {
    for (const drawing of this.cSld.spTree) drawing.handleUpdateTheme();
    if (this.presentation) this.presentation.isLookNew = true;
  }

  /**
   * A changed layout may bring another theme, so the drawings have to be told. For other changes
   * the base class only has the slide redrawn.
   */
  override Refresh_RecalcData(change: Pick<CChangesBase, 'Type'>): void {
    if (change.Type === historyitem_Slide_Layout) this.onLookChanged();
    else super.Refresh_RecalcData(change);
  }

  /** The notes as they go into files and copies. */
  get writtenNotes(): CNotes | null {
    const { notes, emptyNotes, notesBefore } = this;
    const wordsOf = (page: CNotes | null): string =>
      [...textsOf(page?.cSld.spTree ?? [])].map((text) => (text.IsEmpty() ? '' : text.GetText())).join('');
    // Only the page made as `emptyNotes` can give way to `notesBefore`. If that is null and the
    // page has no letters, both sides are '' and null is written, so no empty page gets into the
    // file. After an "A" the words differ and the page itself counts.
    return notes && notes === emptyNotes && wordsOf(notes) === wordsOf(notesBefore) ? notesBefore : notes;
  }

  /** Somebody else writes notes here that nobody has looked at yet. */
  makeNamedParts(): void {
    this.presentation?.getNotesShape(this);
  }

  setNotes(notes: CNotes | null): void {
    if (History.CanAddChanges()) History.Add(new CChangesSlideNotes(this, this.notes, notes));
    this.notes = notes;
  }

  setComments(comments: readonly SlideComment[]): void {
    const { comments: before } = this;
    // Comments are compared as objects: from [a, b] to [a, c], b is gone and c has come. An
    // altered comment must therefore be a new object, as one changed in place would be in neither
    // list.
    const gone = before.filter((comment) => !comments.includes(comment));
    const come = comments.filter((comment) => !before.includes(comment));
    // The whole lists go along because `gone` and `come` do not tell the order.
    if (History.CanAddChanges()) History.Add(new CChangesSlideComments(this, gone, come, [before, comments]));
    this.takeComments(comments);
  }
  /**
   * Assigns and redraws without recording, which is up to the caller.
   */
  takeComments(comments: readonly SlideComment[]): void {
    this.comments = comments;
    this.showDrawingObjects();
  }

  /** Takes the comments that were read. */
  Load_Comments(authors: readonly CommentAuthor[]): void {
    // Reading is no change by the user: nothing is recorded or redrawn.
    this.comments = loadComments(this.writecomments, authors);
  }

  /** Makes the comments ready to be written. New authors come into the list. */
  storeComments(authors: CommentAuthor[]): void {
    // `kept` hangs on the old array, which is replaced below, and would be lost with it. As
    // authors are added here, their list is complete only after the last slide was stored.
    const { kept } = this.writecomments;
    this.writecomments = Object.assign(storeComments(this.comments, authors), { kept });
  }

  // What the user does with the drawings

  getDrawingObjects(): readonly CGraphicObjectBase[] {
    // A new list without the hidden drawings, so an index in it is no position in the tree: with
    // the first of three hidden, the second has index 0 here and 1 there.
    return this.cSld.spTree.filter((drawing) => !IsHiddenObj(drawing));
  }
  hasDrawing(drawing: CGraphicObjectBase): boolean {
    return this.cSld.spTree.includes(drawing);
  }
  removeDrawing(drawing: CGraphicObjectBase): void {
    const position = this.cSld.spTree.indexOf(drawing);
    if (position >= 0) this.removeFromSpTreeByPos(position);
  }
  replaceDrawings(old: readonly CGraphicObjectBase[], added: readonly CGraphicObjectBase[]): void {
    const { spTree } = this.cSld;
    // The topmost of the old drawings decides where the new ones go. If none of them is in the
    // tree, nothing counts as behind and the new ones go on top.
    const above = spTree.findLast((drawing) => old.includes(drawing));
    const behind = above ? spTree.slice(spTree.indexOf(above) + 1) : [];
    for (const drawing of old) this.removeDrawing(drawing);
    // Counted from the end, since the removals have shifted the positions. In [a, b, c, d] with a
    // and c replaced by x and y, [b, d] is left and d is behind, so `at` is 2 - 1 = 1 and the
    // result is [b, x, y, d].
    const at = spTree.length - behind.length;
    for (const [index, drawing] of added.entries()) this.addToSpTreeToPos(at + index, drawing);
    // Comes last because it needs the numbers that the drawings have on this slide.
    this.bringAnimation(added);
  }
  orderDrawings(ordered: readonly CGraphicObjectBase[]): void {
    // The drawing is taken out while the arguments are evaluated, before anything is inserted, so
    // `to` counts in the tree without it: from 0 to 2 turns [a, b, c] into [b, c, a].
    putInOrder(this.cSld.spTree, ordered, (from, to) => this.addToSpTreeToPos(to, this.removeFromSpTreeByPos(from)!));
  }
  addMotionPath(drawing: CGraphicObjectBase, line: Contour): void {
    addCustomPath(this, drawing, line);
  }
  linkButton(drawing: CGraphicObjectBase): void {
    // Only shapes whose preset is in `buttonJumps` get a link; others are left as they are.
    const jump = buttonJumps[drawing.spPr?.geometry?.preset ?? ''];
    if (jump) drawing.getCNvProps()?.setHlinkClick(Object.assign(new CT_Hyperlink(), { id: jumpAction + jump }));
  }
  promptOf(drawing: CGraphicObjectBase): string | null {
    // The bare name means the imported function, so this does not call itself.
    return this.presentation ? promptOf(drawing, this.presentation.prompts) : null;
  }

  getSize(): { width: number; height: number } {
    return { width: this.presentation?.Width ?? 0, height: this.presentation?.Height ?? 0 };
  }
  /** What is seen of it. */
  getVisibleBox(): { x: number; y: number; w: number; h: number } {
    const { width: w, height: h } = this.getSize();
    const index = this.presentation?.Slides.indexOf(this) ?? -1;
    // The whole slide counts as seen where nobody can tell the part.
    return this.presentation?.DrawingDocument?.getSeenPart(index) ?? { x: 0, y: 0, w, h };
  }
  getSnapping(): SnapLines {
    const { presentation } = this;
    const { curState } = this.graphicObjects;
    // A guide that is being dragged is left out below, or it would snap to its own place.
    const dragged = curState instanceof TrackGuideState ? curState.guide : null;
    const guides = presentation?.isShowingGuides() ? presentation.getGuides() : [];
    return {
      guides: guides
        .filter((guide) => guide !== dragged)
        .map((guide) => ({ isHorizontal: guide.isHorizontal(), place: GdPosToMm(guide.pos) })),
      grid: presentation?.isSnappingToGrid() ? presentation.getGridSpacingMM() : null,
    };
  }
  changeDrawings(description: number, change: () => void): void {
    this.presentation?.changeDrawings(description, change);
  }
  canEdit(): boolean {
    // Without an editor nothing forbids editing, so this is true.
    return !editor?.isViewMode;
  }
  updateOverlay(): void {
    this.presentation?.DrawingDocument?.SelectShow();
  }
  showCursor(cursor: string): void {
    this.presentation?.DrawingDocument?.SetCursorType(cursor);
  }
  showDrawingObjects(): void {
    const index = this.presentation?.Slides.indexOf(this) ?? -1;
    // The index is -1 without a presentation, too, which is why it can be taken for granted here.
    if (index >= 0) this.presentation!.Redraw(index, index);
  }
  sendGraphicObjectProps(): void {
    this.presentation?.UpdateInterface();
  }
  getTargetContent(): CDocumentContentBase | null {
    return this.presentation?.targetContent ?? null;
  }
  enterText(text: CDocumentContentBase | null): void {
    this.presentation?.enterDrawingText(text);
  }
  placeCursor(x: number, y: number, page: number): void {
    this.presentation?.placeCursor(x, y, page);
  }
  followLink(target: string): void {
    this.presentation?.followAddress(target);
  }
  readonly hasRubberBand = true;

  draw(graphics: CGraphicsBase, width: number, height: number, drawMore?: (drawing: CGraphicObjectBase) => void): void {
    const index = this.presentation?.GetSlideIndex(this) ?? -1;
    paintWithPictures(index, () => this.drawAll(graphics, width, height, drawMore));
  }
  private drawAll(
    graphics: CGraphicsBase,
    width: number,
    height: number,
    drawMore?: (drawing: CGraphicObjectBase) => void,
  ): void {
    const { Layout, clrMap } = this;
    const master = Layout?.Master;
    // A band that the caller has set stays; otherwise the full height is painted.
    graphics.band ??= { top: 0, bottom: height };
    this.drawBackground(graphics, width, height);
    // False here hides the drawings of both layout and master, while false at the layout hides
    // only the master's. Unset counts as shown.
    if (this.showMasterSp !== false) {
      if (Layout?.showMasterSp !== false) {
        // The slide's colours go before the layout's. For the layout's drawings below, only the
        // slide's are given, as its own map is the usual one there.
        master?.paintWithColors(clrMap ?? Layout?.clrMap, () => master.drawNoPlaceholdersShapesOnly(graphics, this));
      }
      Layout?.paintWithColors(clrMap, () => Layout.drawNoPlaceholdersShapesOnly(graphics, this));
    }
    // Last, so that the slide's drawings lie above those of master and layout.
    this.drawDrawings(graphics, true, drawMore);
  }
}
fields.addSetters(Slide.prototype);
// Makes a bare slide: layout and presentation come with `Read_FromBinary2`.
registerObjectClass(historyitem_type_Slide, () => new Slide());
