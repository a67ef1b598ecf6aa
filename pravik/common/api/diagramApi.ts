import { historydescription_Document_ChangeSmartArt } from '../base/codes/historyDescriptions.ts';
import { historyitem_type_SmartArt } from '../base/codes/objectTypes.ts';
import { PlaceholderButtonType } from '../base/codes/placeholderButtons.ts';
import { makeObject } from '../base/ids/objectClasses.ts';
import { methodsOf } from '../base/methods.ts';
import { Placeholder } from '../interaction/placeholders/Placeholder.ts';
import { Placeholders } from '../interaction/placeholders/Placeholders.ts';
import type { CGraphicObjectBase } from '../shapes/objects/CGraphicObjectBase.ts';
import { g_oBinarySmartArts } from '../smartart/gallery/CSmartArtBinCache.ts';
import { SmartArtPreviewDrawer } from '../smartart/gallery/SmartArtPreviewDrawer.ts';
import type { ItemCommand } from '../smartart/model/items.ts';
import { readParts } from '../smartart/parts.ts';
import { SmartArt } from '../smartart/SmartArt.ts';
import type { EditorApiBase } from './EditorApiBase.ts';

interface SelectedDiagram {
  readonly diagram: SmartArt;
  readonly member: CGraphicObjectBase | null;
}

/** The diagram that is selected, or in whose shapes something is. */
function selectedDiagram(api: EditorApiBase): SelectedDiagram | null {
  const [drawing, ...others] = api.getGraphicController()?.getSelectedArray() ?? [];
  if (!drawing || others.length) return null;
  if (drawing instanceof SmartArt) return { diagram: drawing, member: null };
  const keeper = drawing.getKeeper();
  return keeper instanceof SmartArt ? { diagram: keeper, member: drawing } : null;
}

/** The item with the cursor, or that of the selected shape. */
function itemAtCursor(api: EditorApiBase, diagram: SmartArt, member: CGraphicObjectBase | null): string | null {
  const paragraph = api.getGraphicController()?.getTargetDocContent()?.GetCurrentParagraph() ?? null;
  return member && diagram.itemAt(member, paragraph);
}

/** The item that commands are for. */
const changedItem = (api: EditorApiBase, { diagram, member }: SelectedDiagram): string | null =>
  itemAtCursor(api, diagram, member) ?? diagram.lastItem;

/** Takes the cursor into the text of an item. */
function writeInto(api: EditorApiBase, diagram: SmartArt, item: string | null): void {
  const controller = api.getGraphicController();
  // A new diagram is laid out when something first needs its shapes.
  diagram.recalculate();
  const place = item ? diagram.placeOf(item) : null;
  if (!controller || !place) return;
  controller.resetSelection();
  controller.selectMember(place.shape, diagram.selectStartPage);
  controller.startEditTextCurrentShape();
  place.paragraph.MoveCursorToEndPos();
  place.paragraph.Document_SetThisElementCurrent(false);
  controller.updateSelectionState();
  api.kwe_enableKeyEvents(true, true);
}

const imageButton = [PlaceholderButtonType.Image];
SmartArt.marks = (controller, diagram) =>
  new Placeholders(controller, () =>
    diagram.spTree.filter((one) => diagram.takesPicture(one)).map((one) => new Placeholder(one, imageButton)),
  );

export interface DrawingSize {
  readonly width: number;
  readonly height: number;
}
const newSize: DrawingSize = { width: 152.4, height: 88.9 };

/** Diagrams, the same for texts, slides and sheets. */
export const diagramApi = methodsOf<EditorApiBase>()({
  /** Puts what the function makes where new drawings come, as one step to undo, and goes on when it stands there. */
  placeNewDrawing(
    _make: () => CGraphicObjectBase | null,
    _width: number,
    _height: number,
    _onPlaced?: () => void,
  ): void {},
  /** The size of a new drawing, where that of others would be too much for the place. */
  fitNewDrawing: (size: DrawingSize): DrawingSize => size,
  /** Whether what is put there runs from right to left, as the texts around do. */
  isPlaceFromRight: (): boolean => false,

  /** Loads what the gallery of diagrams shows; fails where that can't be had. */
  kwe_loadSmartArtGallery: (): Promise<void> => g_oBinarySmartArts.checkLoadDrawing(),

  /**
   * Draws the diagrams of a section of the gallery: "kwe_onAddSmartArtPreview" brings the pictures of some,
   * "kwe_onEndSmartArtPreview" says that all are there.
   */
  kwe_generateSmartArtPreviews(section: number): void {
    this.smartArtPreviews ??= new SmartArtPreviewDrawer(this);
    this.smartArtPreviews.Begin(section);
  },

  /** Puts a new diagram where the cursor is. Its first item waits for a text. */
  async kwe_insertSmartArt(type: number): Promise<void> {
    const parts = Promise.all([g_oBinarySmartArts.checkLoadDrawing(), g_oBinarySmartArts.checkLoadData(type)]);
    await this.waitingChanges.after(parts, () => this.placeSmartArt(type));
  },
  placeSmartArt(type: number): void {
    if (this.isViewMode) return;
    let diagram: SmartArt | null = null;
    const { width, height } = this.fitNewDrawing(newSize);
    const isFromRight = this.isPlaceFromRight();
    this.placeNewDrawing(
      () => {
        diagram = makeObject(historyitem_type_SmartArt, SmartArt).fillByPreset(type);
        if (isFromRight) diagram.runFromRight();
        diagram.takeSize(width, height);
        return diagram;
      },
      width,
      height,
      () => {
        if (diagram) writeInto(this, diagram, diagram.firstItem);
      },
    );
  },

  /**
   * Lays the selected diagram out in another way. All items stay, also those that it doesn't show, and the cursor with its own.
   * Says whether all texts are still seen.
   */
  async kwe_setSmartArtLayout(type: number): Promise<boolean> {
    let showsAllTexts = true;
    await this.waitingChanges.after(g_oBinarySmartArts.checkLoadData(type), () => {
      const selected = selectedDiagram(this);
      const { layoutDef } = readParts(g_oBinarySmartArts.getDataBinary(type) ?? new Uint8Array());
      if (!selected || !layoutDef) return;
      const { diagram, member } = selected;
      const item = itemAtCursor(this, diagram, member);
      this.getGraphicController()?.changeDrawings(historydescription_Document_ChangeSmartArt, () => {
        diagram.changeLayout(layoutDef);
      });
      writeInto(this, diagram, item);
      showsAllTexts = diagram.showsAllTexts;
    });
    return showsAllTexts;
  },

  /** Whether a diagram can be changed, and whether a command finds something to do there. */
  kwe_canChangeSmartArt(command?: ItemCommand): boolean {
    const selected = this.isViewMode ? null : selectedDiagram(this);
    if (!selected || !command) return selected !== null;
    const item = changedItem(this, selected);
    return !item || selected.diagram.canChangeItems(command, item);
  },

  /**
   * Changes the items around the one with the cursor; without a cursor, around the last. The cursor goes on with them. Says
   * why it can't: so much of the diagram may be damaged that it only stays as it is, or its layout has no place for an item.
   */
  kwe_changeSmartArt(command: ItemCommand): 'damaged' | 'full' | null {
    const controller = this.getGraphicController();
    const selected = selectedDiagram(this);
    if (!controller || !selected) return null;
    const { diagram } = selected;
    const item = changedItem(this, selected);
    if (!item || !diagram.hasLayout) return 'damaged';
    const changed: (string | null)[] = [];
    controller.changeDrawings(historydescription_Document_ChangeSmartArt, () =>
      changed.push(diagram.changeItems(command, item)),
    );
    writeInto(this, diagram, changed[0] ?? null);
    const isAdding = command === 'addAfter' || command === 'addBelow';
    return isAdding && changed[0] === null ? 'full' : null;
  },
});
