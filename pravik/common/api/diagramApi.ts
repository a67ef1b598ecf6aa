import { historydescription_Document_ChangeSmartArt } from '../base/codes/historyDescriptions.ts';
import { PlaceholderButtonType } from '../base/codes/placeholderButtons.ts';
import { methodsOf } from '../base/methods.ts';
import { Placeholder } from '../interaction/placeholders/Placeholder.ts';
import { Placeholders } from '../interaction/placeholders/Placeholders.ts';
import type { CGraphicObjectBase } from '../shapes/objects/CGraphicObjectBase.ts';
import type { ItemCommand } from '../smartart/model/items.ts';
import type { LayoutSection } from '../smartart/presets/createDiagram.ts';
import { SmartArt } from '../smartart/SmartArt.ts';
import type { EditorApiBase } from './EditorApiBase.ts';

/** The diagram that is selected, or in whose shapes something is. */
function selectedDiagram(api: EditorApiBase): { diagram: SmartArt; member: CGraphicObjectBase | null } | null {
  const [drawing, ...others] = api.getGraphicController()?.getSelectedArray() ?? [];
  if (!drawing || others.length) return null;
  if (drawing instanceof SmartArt) return { diagram: drawing, member: null };
  const top = drawing.group?.getMainGroup();
  return top instanceof SmartArt ? { diagram: top, member: drawing } : null;
}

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
}

const imageButton = [PlaceholderButtonType.Image];
SmartArt.marks = (controller, diagram) =>
  new Placeholders(controller, () =>
    diagram.spTree.filter((one) => diagram.takesPicture(one)).map((one) => new Placeholder(one, imageButton)),
  );

/** The layouts are a part of the engine that comes when somebody first asks for them. */
const loadLayouts = () => import('../smartart/presets/createDiagram.ts');

const newSize = { width: 152.4, height: 88.9 };

/** Diagrams, the same for texts, slides and sheets. */
export const diagramApi = methodsOf<EditorApiBase>()({
  /** Puts what the function makes where new drawings come, as one step to undo, and goes on when it stands there. */
  placeNewDrawing(
    _make: () => CGraphicObjectBase | null,
    _width: number,
    _height: number,
    _onPlaced?: () => void,
  ): void {},

  /** The layouts that people choose from, by section. */
  async kwe_getSmartArtLayouts(): Promise<LayoutSection[]> {
    return (await loadLayouts()).layoutSections();
  },

  /** Puts a new diagram of a layout where the cursor is. Its first item waits for a text. */
  async kwe_insertSmartArt(layout: string): Promise<void> {
    const { createDiagram } = await loadLayouts();
    if (this.isViewMode) return;
    let diagram: SmartArt | null = null;
    this.placeNewDrawing(
      () => {
        diagram = createDiagram(layout, { x: 0, y: 0, ...newSize });
        return diagram;
      },
      newSize.width,
      newSize.height,
      () => {
        if (diagram) writeInto(this, diagram, diagram.firstItem);
      },
    );
  },

  /** Lays the selected diagram out in another way. All items stay, also those that it doesn't show. */
  async kwe_setSmartArtLayout(layout: string): Promise<void> {
    const { layoutNamed } = await loadLayouts();
    const selected = selectedDiagram(this);
    const layoutDef = layoutNamed(layout);
    if (!selected || !layoutDef) return;
    const controller = this.getGraphicController();
    controller?.changeDrawings(historydescription_Document_ChangeSmartArt, () => {
      selected.diagram.changeLayout(layoutDef);
    });
  },

  /** Draws pictures of layouts, one after the other. */
  async kwe_drawSmartArts(
    layouts: readonly string[],
    show: (layout: string, picture: { imageUrl: string }) => void,
  ): Promise<void> {
    const { drawLayout } = await loadLayouts();
    for (const layout of layouts) {
      const imageUrl = drawLayout(layout, this.getTheme());
      if (imageUrl) show(layout, { imageUrl });
      await new Promise((resolve) => setTimeout(resolve));
    }
  },

  kwe_canChangeSmartArt(): boolean {
    return !this.isViewMode && selectedDiagram(this) !== null;
  },

  /** Changes the items around the one with the cursor; without a cursor, around the last. The cursor goes on with them. */
  kwe_changeSmartArt(command: ItemCommand): void {
    const controller = this.getGraphicController();
    const selected = selectedDiagram(this);
    if (!controller || !selected) return;
    const { diagram, member } = selected;
    const paragraph = controller.getTargetDocContent()?.GetCurrentParagraph() ?? null;
    const item = member ? diagram.itemAt(member, paragraph) : diagram.lastItem;
    if (!item) return;
    const changed: (string | null)[] = [];
    controller.changeDrawings(historydescription_Document_ChangeSmartArt, () =>
      changed.push(diagram.changeItems(command, item)),
    );
    writeInto(this, diagram, changed[0] ?? null);
  },
});
