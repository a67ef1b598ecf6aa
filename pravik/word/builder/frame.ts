import { editor } from '../../common/base/globals.ts';
import { addWrapperMethods, Wrapper } from '../../common/builder/wrapper.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { BlocksControl } from '../controls/BlocksControl.ts';
import { CBlockLevelSdt } from '../controls/CBlockLevelSdt.ts';
import type { CellControl } from '../controls/CellControl.ts';
import { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import { SurroundingControl } from '../controls/SurroundingControl.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import { ParaDrawing } from '../drawing/ParaDrawing.ts';
import { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import { Paragraph } from '../paragraph/Paragraph.ts';
import { ParaRun } from '../run/ParaRun.ts';
import type { SectPr } from '../sections/SectPr.ts';
import type { CStyle } from '../styles/CStyle.ts';
import { CTable } from '../table/CTable.ts';
import type { CTableRow } from '../table/CTableRow.ts';
import type { CTableCell } from '../table/cell/CTableCell.ts';

// The classes that scripts know a text document by. Their methods stand in tables beside this.

/** The document of the running editor. */
export const private_GetLogicDocument = (): CDocument =>
  (editor as unknown as { logicDocument: CDocument }).logicDocument;

/** Something that scripts can only pass over. */
export class ApiUnsupported extends Wrapper {}
addWrapperMethods('ApiUnsupported', ApiUnsupported, 'unsupported', {});

/** The text of a header, a cell, a shape or a note. */
export class ApiDocumentContent extends Wrapper {
  constructor(readonly Document: CDocumentContentBase) {
    super();
  }
}

/** The open document. */
export class ApiDocument extends ApiDocumentContent {
  declare readonly Document: CDocument;
}

export class ApiParagraph extends Wrapper {
  constructor(readonly Paragraph: Paragraph) {
    super();
  }
}

export class ApiRun extends Wrapper {
  constructor(readonly Run: ParaRun) {
    super();
  }
}

export class ApiHyperlink extends Wrapper {
  constructor(public ParaHyperlink: ParaHyperlink) {
    super();
  }
}

export class ApiSection extends Wrapper {
  constructor(readonly Section: SectPr) {
    super();
  }
}

export class ApiTable extends Wrapper {
  constructor(readonly Table: CTable) {
    super();
  }
}

export class ApiTableRow extends Wrapper {
  constructor(readonly Row: CTableRow) {
    super();
  }
}

export class ApiTableCell extends Wrapper {
  constructor(readonly Cell: CTableCell) {
    super();
  }
}

export class ApiStyle extends Wrapper {
  constructor(readonly Style: CStyle) {
    super();
  }
}

/** A content control in a line of text. */
export class ApiInlineLvlSdt extends Wrapper {
  constructor(public Sdt: CInlineLevelSdt) {
    super();
  }
}

/** A content control around whole paragraphs and tables, or around cells of a table. */
export class ApiBlockLvlSdt extends Wrapper {
  constructor(readonly Sdt: CBlockLevelSdt | CellControl | BlocksControl) {
    super();
  }
}

/** A field of a form. */
export class ApiFormBase extends ApiInlineLvlSdt {}
export class ApiTextForm extends ApiFormBase {}
export class ApiPictureForm extends ApiFormBase {}
export class ApiComboBoxForm extends ApiFormBase {}
export class ApiCheckBoxForm extends ApiFormBase {}
export class ApiDateForm extends ApiFormBase {}
export class ApiComplexForm extends ApiFormBase {}

export class ApiDrawing extends Wrapper {
  constructor(readonly Drawing: CGraphicObjectBase) {
    super();
  }
}

// Which of them stands for a thing of the document

type FormClass = new (control: CInlineLevelSdt) => ApiFormBase;

function formClassOf(control: CInlineLevelSdt): FormClass | null {
  if (control.IsComplexForm()) return ApiComplexForm;
  if (control.IsTextForm()) return ApiTextForm;
  if (control.IsComboBox() || control.IsDropDownList()) return ApiComboBoxForm;
  if (control.IsCheckBox() || control.IsRadioButton()) return ApiCheckBoxForm;
  if (control.IsPictureForm()) return ApiPictureForm;
  return control.IsDatePicker() ? ApiDateForm : null;
}

/** The wrapper of a form; a box with a label is known by the box. */
export function ToApiForm(control: CInlineLevelSdt | null | undefined): ApiFormBase | null {
  const inner = control?.IsLabeledCheckBox() ? control.GetInnerCheckBox() : null;
  if (inner) return new ApiCheckBoxForm(inner);
  const Class = control?.IsForm() ? formClassOf(control) : null;
  return Class ? new Class(control!) : null;
}

/** The wrapper of a control that is met in the text of a paragraph. */
export function private_CheckForm(control: CInlineLevelSdt | null | undefined): Wrapper {
  if (!control) return new ApiUnsupported();
  const Class = control.IsForm() ? formClassOf(control) : null;
  return Class ? new Class(control) : new ApiInlineLvlSdt(control);
}

export function ToApiContentControl(control: object): ApiInlineLvlSdt | ApiBlockLvlSdt | null {
  if (control instanceof CBlockLevelSdt || control instanceof SurroundingControl)
    return new ApiBlockLvlSdt(control as ApiBlockLvlSdt['Sdt']);
  return control instanceof CInlineLevelSdt ? (private_CheckForm(control) as ApiInlineLvlSdt) : null;
}

export function private_GetSupportedParaElement(element: object): Wrapper {
  if (element instanceof ParaRun) {
    const form = element.Content.find((one): one is ParaDrawing => one instanceof ParaDrawing && one.IsForm());
    return form ? private_CheckForm(form.GetInnerForm() as CInlineLevelSdt | null) : new ApiRun(element);
  }
  if (element instanceof CInlineLevelSdt) return private_CheckForm(element);
  return element instanceof ParaHyperlink ? new ApiHyperlink(element) : new ApiUnsupported();
}

/** The wrapper of a block. */
export function private_GetSupportedDocContentElement(element: CDocumentContentElementBase): Wrapper {
  if (element instanceof Paragraph) return new ApiParagraph(element);
  if (element instanceof CTable) return new ApiTable(element);
  return element instanceof CBlockLevelSdt ? new ApiBlockLvlSdt(element) : new ApiUnsupported();
}

/** What scripts put into a line of text. */
export const paragraphElements = [ApiRun, ApiHyperlink, ApiInlineLvlSdt] as const;
export type ParagraphElement = InstanceType<(typeof paragraphElements)[number]>;
/** What they put beside paragraphs. */
export const blockElements = [ApiParagraph, ApiTable, ApiBlockLvlSdt] as const;
export type BlockElement = InstanceType<(typeof blockElements)[number]>;

/** What an element stands in its line by: a form in a frame of its own, by the run with that. */
export function itemOf(element: ParagraphElement): ParaRun | ParaHyperlink | CInlineLevelSdt {
  if (element instanceof ApiRun) return element.Run;
  if (element instanceof ApiHyperlink) return element.ParaHyperlink;
  const { Sdt } = element as ApiInlineLvlSdt;
  const frame = Sdt.getFrameDrawing();
  if (!frame) return Sdt;
  if (!frame.Get_Run()) private_GetLogicDocument().createParagraph().createRun().AddToContent(0, frame);
  return frame.Get_Run()!;
}
/** A control around cells is no block: it cannot go anywhere without their table. Nor is one around the end of a section. */
export function blockOf(element: BlockElement): CDocumentContentElementBase | null {
  if (element instanceof ApiParagraph) return element.Paragraph;
  if (element instanceof ApiTable) return element.Table;
  return element.Sdt instanceof CBlockLevelSdt ? element.Sdt : null;
}

/** Whether something is another thing, or stands in it. */
export function isWithin(inner: object, outer: object): boolean {
  interface Part {
    readonly Parent?: object | null;
    readonly parent?: object | null;
    GetParent?(): object | null;
    GetTable?(): object | null;
  }
  for (let one: Part | null = inner; one; ) {
    if (one === outer) return true;
    one = one.GetParent?.() ?? one.Parent ?? one.parent ?? one.GetTable?.() ?? null;
  }
  return false;
}

/**
 * Puts a block into a text. What is placed already stays where it is, and nothing gets into itself. Behind a table that is
 * the last block there comes an empty paragraph.
 */
export function insertBlock(
  content: CDocumentContentBase,
  element: BlockElement,
  position: number,
  isLast = true,
): boolean {
  const block = blockOf(element);
  if (!block || block.Parent?.Content?.includes(block as never) || isWithin(content, block)) return false;
  if (position >= 0 && position <= content.Content.length) content.Internal_Content_Add(position, block, isLast);
  return true;
}

/** What a drawing stands in the text by; nothing for one that is a part of another. */
export const holderOf = ({ parent }: CGraphicObjectBase): ParaDrawing | null =>
  (parent as unknown) instanceof ParaDrawing ? (parent as unknown as ParaDrawing) : null;
