import type { CDocumentContentBase } from '../../../../word/content/CDocumentContentBase.ts';
import { CPresentationField } from '../../../../word/fields/CPresentationField.ts';
import { IsHiddenObj } from '../../../format/shape/nonVisual.ts';
import { global_mouseEvent } from '../../../view/pointer/mouse.ts';
import { CGraphicObjectBase } from '../CGraphicObjectBase.ts';
import { CShape } from '../CShape.ts';

interface Group extends CGraphicObjectBase {
  readonly spTree?: readonly CGraphicObjectBase[];
  makeNamedParts?(): void;
}

/**
 * The texts in drawings that are shown, with those of the members of groups. Diagrams that nobody has looked at have no
 * shapes yet: they come where `isWhole`.
 */
export function* textsOf(drawings: readonly CGraphicObjectBase[], isWhole = false): Generator<CDocumentContentBase> {
  for (const drawing of drawings as readonly Group[]) {
    if (IsHiddenObj(drawing)) continue;
    if (isWhole) drawing.makeNamedParts?.();
    const text = drawing.getDocContent();
    if (text) yield text;
    if (drawing.spTree) yield* textsOf(drawing.spTree, isWhole);
  }
}

/** The fields in the text of a drawing. */
export const fieldsOf = (text: CDocumentContentBase): CPresentationField[] =>
  text
    .GetAllParagraphs({ All: true })
    .flatMap(({ Content }) => Content.filter((item) => item instanceof CPresentationField));

/** The text of a drawing that may be edited. */
export const editableText = (drawing: CGraphicObjectBase): CDocumentContentBase | null =>
  !(drawing instanceof CShape) ? drawing.getDocContent() : drawing.canEditText() ? drawing.getShownText() : null;

/** A shape without a text, which doesn't wait for one either. */
export const isPlainShape = (drawing: CGraphicObjectBase): boolean =>
  drawing instanceof CShape &&
  !drawing.isPlaceholder() &&
  !drawing.isTextBox() &&
  !drawing.isForm() &&
  !drawing.isTextEdited() &&
  drawing.getDocContent()?.IsEmpty() === true;

/**
 * Whether a press at a point goes into the text of a drawing. Beside what is written, a single one takes the drawing; a
 * double click is meant for the text wherever it is.
 */
export function isTextPressed(drawing: CGraphicObjectBase, x: number, y: number, isDoubleClick: boolean): boolean {
  if (drawing.parts) return drawing.parts.isInText(x, y);
  if (!(drawing instanceof CShape)) return drawing.hitInInnerArea(x, y);
  // A finger writes with its second tap: what the first is for is known by what is selected.
  const isSinglePress = !isDoubleClick && !global_mouseEvent.isFinger;
  if (isSinglePress && isPlainShape(drawing) && !drawing.isEmptyPlaceholder()) return false;
  return drawing.hitInTextRect(x, y) || (isDoubleClick && drawing.hitInInnerArea(x, y));
}

/** The drawing that a text stands in. */
export function drawingOfText(text: CDocumentContentBase): CGraphicObjectBase | null {
  const owner = text.GetParent();
  if (owner instanceof CGraphicObjectBase) return owner;
  const { parent } = (owner ?? {}) as { parent?: { getChartSpace?(): CGraphicObjectBase | null } | null };
  // Titles of charts stand in these, several records down.
  return parent instanceof CGraphicObjectBase ? parent : (parent?.getChartSpace?.() ?? null);
}

/** Whether a text stands in a drawing that keeps it as it is. */
export const isTextFixed = (text: CDocumentContentBase): boolean => {
  const drawing = drawingOfText(text);
  return drawing instanceof CShape && !drawing.canEditText();
};

/** Writes the numbers and dates in drawings anew. */
export function refreshFields(drawings: readonly CGraphicObjectBase[]): void {
  for (const text of textsOf(drawings))
    for (const field of fieldsOf(text)) {
      // Its language was asked for before the text had its place, and with it its looks.
      const paragraph = field.GetParagraph();
      paragraph?.Recalc_CompiledPr();
      paragraph?.Recalc_RunsCompiledPr();
      field.private_CalculateContent();
      drawingOfText(text)?.recalcText();
    }
}
