import type { MethodsIn } from '../../common/base/methods.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { LogicDocument } from '../document/documentServices.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { formKinds } from '../forms/formKinds.ts';
import type { formValues } from '../forms/formValues.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CContentControlPr } from './CContentControlPr.ts';
import type { CSdtBase } from './CSdtBase.ts';
import type { CSdtPr } from './CSdtPr.ts';
import type { ControlRect } from './inlineSdtPlaces.ts';
import type { sdtKinds } from './sdtKinds.ts';
import type { sdtSettings } from './sdtSettings.ts';
import type { storedValues } from './storedValues.ts';

/** A content control, around blocks or within a paragraph: what both have, and what each does in its own way. */
export interface ContentControl
  extends MethodsIn<
    [typeof sdtSettings, typeof sdtKinds, typeof CSdtBase, typeof formKinds, typeof formValues, typeof storedValues]
  > {
  readonly Id: string;
  Pr: CSdtPr;
  /** The user's own rules do not hold while a command changes the content. */
  SkipSpecialLock: number | boolean;
  /** The same for the rule that forms are filled in only where the document is. */
  SkipFillFormLock?: number;
  /** The cursor is in it, and no control within it. */
  Current: boolean;
  /** A command works on the content: what follows from its first edit waits for the end. */
  runningEdits: number;

  Get_Id(): string;
  GetLogicDocument(): LogicDocument | null;
  IsBlockLevel(): boolean;
  IsForm(): boolean;
  IsEmpty(): boolean;
  /** The control still stands in the document. */
  IsInDocument(): boolean;
  GetBoundingRect(): ControlRect;
  GetContentControlPr(): CContentControlPr;
  CheckHitInContentControlByXY(x: number, y: number, absolutePage: number): boolean;
  GetAllDrawingObjects(into?: ParaDrawing[]): ParaDrawing[];
  /** The blocks that hold its text, of a control around whole ones. */
  getBlocks?(): readonly CDocumentContentElementBase[];
  GetInnerText(): string;
  SetInnerText(text: string): void;
  /** A setting has changed: the text needs a new layout. */
  OnChangePr(): void;
  /** Leaves one empty run. */
  makeSingleRun(): ParaRun;
  /** The first run that the control holds. */
  getFirstRun(): ParaRun | null;
  SelectContentControl(): void;
  MoveCursorToContentControl(isBegin?: boolean): void;
  /** Takes the control away from around its content. */
  RemoveContentControlWrapper(): void;
  /** Takes the control out of the text, with all that it holds. */
  removeWithContent(): void;
  private_FillPlaceholderContent(): void;
  private_ReplacePlaceHolderWithContent(option?: boolean): void;
  endTemporary(): void;
  private_ReplaceContentWithPlaceHolder(isSelect?: boolean, isForceUpdate?: boolean): void;
}
