import { fieldtype_FORMTEXT } from '../../../common/base/codes/fieldTypes.ts';
import { g_oTableId } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CChangesBase } from '../../../common/history/changes/CChangesBase.ts';
import type { CParagraphContentBase } from '../../paragraph/items/CParagraphContentBase.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { CDocument } from '../CDocument.ts';
import { controlsAround } from '../forms/findControl.ts';

type Placed = Partial<CParagraphContentBase> & {
  Parent?: object | null;
  parent?: object | null;
  run?: object | null;
  IsUseInDocument?(): boolean;
  IsParagraph?(): boolean;
  GetContentControlPr?: unknown;
  /** Of a cell. */
  getControls?(): readonly object[];
};

/** What stands in a document closed to most people: only when a script has ended is it known what it has changed. */
export const scriptedChanges = methodsOf<CDocument>()({
  /** Whether all changes are such that this person may make them: those that fill forms in, and those in open ranges. */
  areChangesOpen(changes: readonly CChangesBase[]): boolean {
    if (this.isCommenting) return false;
    const changed = new Set(changes.map((change) => change.GetClass() as object));
    return [...changed].every((one) => one === g_oTableId || this.isChangeOpen(one as Placed));
  },

  isChangeOpen(element: Placed): boolean {
    // What a script has made and left out of the document changes nothing.
    if (element.IsUseInDocument?.() === false) return true;
    const isForm = this.IsFillingFormMode();
    for (let one: Placed | null = element; one; one = (one.run ?? one.Parent ?? one.parent ?? null) as Placed | null) {
      if (one.GetContentControlPr) return isForm;
      if (one.getControls) return isForm && one.getControls().length > 0;
      if (one.IsParagraph?.()) {
        const paragraph = one as unknown as Paragraph;
        return (
          (isForm && ([...controlsAround(paragraph)].length > 0 || this.isInOpenSection(paragraph))) ||
          this.isWholeElementInPermRange(paragraph)
        );
      }
      if (!one.GetParentContentControls) continue;
      const item = one as CParagraphContentBase;
      if (isForm && (item.GetParentContentControls().length > 0 || this.isInOldField(item))) return true;
      const paragraph = item.GetParagraph();
      return this.isWholeElementInPermRange(item) || (isForm && paragraph !== null && this.isInOpenSection(paragraph));
    }
    return false;
  },

  /** In a text field of an older form. */
  isInOldField(item: CParagraphContentBase): boolean {
    const paragraph = item.GetParagraph();
    const place = paragraph?.Get_PosByElement(item);
    if (!paragraph || !place) return false;
    return paragraph
      .GetComplexFieldsByPos(place)
      .some(({ ComplexField }) => ComplexField?.CheckType(fieldtype_FORMTEXT) === true);
  },
});
