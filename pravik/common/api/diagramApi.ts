import { historydescription_Document_ChangeSmartArt } from '../base/codes/historyDescriptions.ts';
import { methodsOf } from '../base/methods.ts';
import type { CGraphicObjectBase } from '../shapes/objects/CGraphicObjectBase.ts';
import type { ItemCommand } from '../smartart/model/items.ts';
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

/** Diagrams, the same for texts, slides and sheets. */
export const diagramApi = methodsOf<EditorApiBase>()({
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
    const place = changed[0] ? diagram.placeOf(changed[0]) : null;
    if (!place) return;
    controller.resetSelection();
    controller.selectMember(place.shape, diagram.selectStartPage);
    controller.startEditTextCurrentShape();
    place.paragraph.MoveCursorToEndPos();
    place.paragraph.Document_SetThisElementCurrent(false);
    controller.updateSelectionState();
  },
});
