import { historydescription_Pdf_FormField } from '../../common/base/codes/historyDescriptions.ts';
import { PdfCommandType } from '../../common/base/codes/pdfChanges.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CPresentation } from '../../slide/model/CPresentation.ts';
import { createField, formFieldsOn, labelField, placedField, sizeOf } from '../drawings/formFields.ts';
import { CPdfShape } from '../drawings/kinds.ts';
import { nameInFile } from '../library/FieldNames.ts';
import type { NewField, PlacedField } from '../library/types.ts';
import type { CPDFDoc } from './CPDFDoc.ts';
import type { CPDFPage } from './CPDFPage.ts';

const { prototype: base } = CPresentation;

/** Fields that are so near to each other in height, in points, stand in one row. */
const rowHeight = 10;
const rowOf = ({ rect }: PlacedField): number => Math.round(rect[1] / rowHeight);

/** Between fields that come one after the other, in millimetres. */
const gap = 3;

/** A text like the wanted one that isn't taken. */
function freeText(wanted: string, isTaken: (text: string) => boolean): string {
  let text = wanted;
  for (let count = 2; isTaken(text); count++) text = `${wanted} ${count}`;
  return text;
}

/** People draw places to fill in onto the pages. Until the file is saved, these are drawings like others. */
export const pdfNewFields = methodsOf<CPDFDoc>()({
  /** The one that is selected alone. */
  getChosenField(): CPdfShape | null {
    const [drawing, ...others] = this.getGraphicController(this.CurPage)?.getSelectedArray() ?? [];
    return drawing instanceof CPdfShape && drawing.formField && !others.length ? drawing : null;
  },

  /** Whether a field would be taken for another one: radio buttons of one name differ by what they stand for. */
  isFieldTaken({ kind, name, answer }: Pick<NewField, 'kind' | 'name' | 'answer'>, own?: CPdfShape | null): boolean {
    const wanted = nameInFile(name);
    const isLike = ({ formField: other }: CPdfShape): boolean =>
      nameInFile(other!.name) === wanted && !(kind === 'radio' && other!.kind === kind && other!.answer !== answer);
    return (
      this.GetAllWidgets(wanted).length > 0 ||
      this.pdfPages.some((page) => formFieldsOn(page).some((shape) => shape !== own && isLike(shape)))
    );
  },

  /** Has the selected field ask for something else, or puts a new one into the middle of what is seen. */
  putField(field: NewField): void {
    if (this.isReadOnly) return;
    const chosen = this.getChosenField();
    if (chosen) {
      this.changeDrawings(historydescription_Pdf_FormField, () => labelField(chosen, field));
      return;
    }
    const { x, y } = this.startBelowFields(...sizeOf(field));
    this.addToSlide(() => [createField(field, x, y)], historydescription_Pdf_FormField);
  },

  /** The middle of what is seen, or a free place below it: many fields often come one after the other. */
  startBelowFields(width: number, height: number): { x: number; y: number } {
    const start = this.startInMiddle(width, height);
    const { y: top, h: seen } = this.seenRoom;
    const others = formFieldsOn(this.pdfPages[this.CurPage]!).map((shape) => shape.getFrame());
    let { y } = start;
    for (const other of others.sort((one, next) => one.y - next.y)) {
      const isBeside = other.x >= start.x + width || start.x >= other.x + other.extX;
      if (!isBeside && other.y < y + height && y < other.y + other.extY) y = other.y + other.extY + gap;
    }
    return y + height <= top + seen ? { x: start.x, y } : start;
  },

  /** A copy of a field is another field. */
  addToSlide(...[make, ...more]: Parameters<CPresentation['addToSlide']>): void {
    const makeFields = (): ReturnType<typeof make> => {
      const made = make();
      const copies = made.filter((drawing) => drawing instanceof CPdfShape).filter(({ formField }) => formField);
      const taken = new Set<string>();
      for (const copy of copies) {
        const field = copy.formField!;
        const key = field.kind === 'radio' ? 'answer' : 'name';
        const text = freeText(field[key], (one) => taken.has(one) || this.isFieldTaken({ ...field, [key]: one }));
        taken.add(text);
        if (text !== field[key]) labelField(copy, { ...field, [key]: text });
      }
      return made;
    };
    base.addToSlide.call(this, makeFields, ...more);
  },

  /** In the order in which people fill them in. */
  writeNewFields(memory: CMemory, page: CPDFPage): void {
    const placed = formFieldsOn(page).map(placedField);
    placed.sort((one, other) => rowOf(one) - rowOf(other) || one.rect[0] - other.rect[0]);
    for (const field of placed) {
      memory.WriteByte(PdfCommandType.addField);
      memory.WriteString(JSON.stringify(field));
    }
  },
});
