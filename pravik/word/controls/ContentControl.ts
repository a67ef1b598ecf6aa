import type { MethodsIn } from '../../common/base/methods.ts';
import type { LogicDocument } from '../document/documentServices.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CSdtBase } from './CSdtBase.ts';
import type { CSdtPr } from './CSdtPr.ts';
import type { sdtKinds } from './sdtKinds.ts';
import type { sdtSettings } from './sdtSettings.ts';

/** A content control, around blocks or within a paragraph: what both have, and what each does in its own way. */
export interface ContentControl extends MethodsIn<[typeof sdtSettings, typeof sdtKinds, typeof CSdtBase]> {
  readonly Id: string;
  Pr: CSdtPr;
  /** The user's own rules do not hold while a command changes the content. */
  SkipSpecialLock: number | boolean;
  /** The cursor is in it, and no control within it. */
  Current: boolean;

  Get_Id(): string;
  GetLogicDocument(): LogicDocument | null;
  IsBlockLevel(): boolean;
  IsForm(): boolean;
  IsEmpty(): boolean;
  GetAllDrawingObjects(into?: ParaDrawing[]): ParaDrawing[];
  GetInnerText(): string;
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
  private_FillPlaceholderContent(): void;
  private_ReplacePlaceHolderWithContent(option?: boolean): void;
  private_ReplaceContentWithPlaceHolder(isSelect?: boolean, isForceUpdate?: boolean): void;
}
