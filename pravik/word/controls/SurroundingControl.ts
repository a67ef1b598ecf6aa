import { historyitem_SdtPr_RemovedFromCells } from '../../common/base/codes/historyItems.ts';
import { g_oIdCounter, g_oTableId, History } from '../../common/base/globals.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { addMethods, type MethodsIn } from '../../common/base/methods.ts';
import { readKept, writeKept } from '../../common/base/records/keptItems.ts';
import { bool } from '../../common/base/records/kinds.ts';
import type { CMatrix } from '../../common/graphics/CMatrix.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import type { LogicDocument } from '../document/documentServices.ts';
import type { CDocumentBounds } from '../document/layout/CDocumentBounds.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import { formKinds } from '../forms/formKinds.ts';
import { formValues } from '../forms/formValues.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CContentControlPr } from './CContentControlPr.ts';
import type { ContentControl } from './ContentControl.ts';
import { ControlAround, type Surrounded } from './ControlAround.ts';
import { CSdtBase } from './CSdtBase.ts';
import type { CSdtPr } from './CSdtPr.ts';
import type { ControlRect } from './inlineSdtPlaces.ts';
import { sdtKinds } from './sdtKinds.ts';
import { sdtSettings } from './sdtSettings.ts';
import { storedValues } from './storedValues.ts';

const groups = [sdtSettings, sdtKinds, formKinds, formValues, storedValues, CSdtBase] as const;

export interface SurroundingControl extends MethodsIn<typeof groups> {}

/** The neighbours of a member of a list that a control stands around, with it. */
export function stretch<Member extends Surrounded>(
  list: readonly Member[],
  at: number,
  control: ControlAround,
): Member[] {
  const isInside = (member: Member | undefined): boolean => member?.controls.includes(control) === true;
  let [start, end] = [at, at + 1];
  while (isInside(list[start - 1])) start--;
  while (isInside(list[end])) end++;
  return list.slice(start, end);
}

/**
 * A control that has no text of its own: what it stands around has its place in the document, and remembers it. What stands
 * here answers for that as other controls do.
 */
export abstract class SurroundingControl implements ContentControl {
  readonly Id = g_oIdCounter.Get_NewId();
  SkipSpecialLock = 0;
  Current = false;
  runningEdits = 0;
  /** What it stood around is there without it. */
  isRemoved = false;

  constructor(
    readonly around: ControlAround,
    public Pr: CSdtPr,
  ) {
    g_oTableId.Add(this, this.Id);
  }

  protected abstract readonly objectType: number;
  /** One of those that it stands around. */
  protected abstract knownMember: Surrounded & { readonly Id: string };

  Write_ToBinary2(writer: CMemory): void {
    writer.WriteLong(this.objectType);
    writer.WriteString2(this.Id);
    writer.WriteString2(this.knownMember.Id);
    writeKept(writer, this.around.kept);
    this.Pr.Write_ToBinary(writer);
    writer.WriteBool(this.around.changed !== null);
  }
  Read_FromBinary2(reader: FT_Stream2): void {
    const Id = reader.GetString2();
    this.knownMember = g_oTableId.Get_ById<typeof this.knownMember>(reader.GetString2())!;
    const around = new ControlAround(readKept(reader));
    Object.assign(this, { Id, around });
    this.Pr.Read_FromBinary(reader);
    around.control = this;
    if (reader.GetBool()) around.changed = this.Pr;
  }

  Get_Id(): string {
    return this.Id;
  }
  get LogicDocument(): LogicDocument | null {
    return this.GetLogicDocument();
  }
  IsBlockLevel(): boolean {
    return true;
  }
  IsForm(): boolean {
    return this.Pr.FormPr !== undefined;
  }
  GetContentControlPr(): CContentControlPr {
    return CContentControlPr.of(this);
  }
  /** The file is to say what is set now. */
  OnChangePr(): void {
    this.around.changed = this.Pr;
  }
  RemoveContentControlWrapper(): void {
    const change = new CChangesRemovedFromCells(this, this.isRemoved, true);
    History.Add(change);
    change.Redo();
  }

  /** Whether it stands around some of these blocks and nothing else. Tables see to their cells themselves. */
  isAroundAll?(blocks: ReadonlySet<object>): boolean;
  /** The same around copies of what it stands around. */
  copyFor?(first: Surrounded): ControlAround;

  /** What it stands around: the cells, or the blocks. */
  abstract get members(): readonly object[];
  abstract GetLogicDocument(): LogicDocument | null;
  abstract IsEmpty(): boolean;
  abstract IsInDocument(): boolean;
  abstract GetInnerText(): string;
  abstract SetInnerText(text: string): void;
  abstract GetAllDrawingObjects(into?: ParaDrawing[]): ParaDrawing[];
  abstract getFirstRun(): ParaRun | null;
  abstract makeSingleRun(): ParaRun;
  abstract removeWithContent(): void;
  abstract SelectContentControl(): void;
  abstract MoveCursorToContentControl(isBegin?: boolean): void;
  abstract private_FillPlaceholderContent(): void;
  abstract private_ReplacePlaceHolderWithContent(isSkipTemporaryCheck?: boolean): void;
  abstract private_ReplaceContentWithPlaceHolder(isSelect?: boolean, isForceUpdate?: boolean): void;

  // Typing and deleting. Nobody tells it of them: the document asks before and after.

  beforeEdit(): void {
    this.followWrittenDay();
    if (!this.isPrompt()) return;
    this.private_ReplacePlaceHolderWithContent(true);
    this.MoveCursorToContentControl(true);
  }
  afterEdit(isTyping: boolean): void {
    if (!this.IsInDocument()) return;
    if (isTyping || !this.IsEmpty()) this.endTemporary();
    else if (this.hasOneText()) this.private_ReplaceContentWithPlaceHolder(false);
  }
  /** All that stands there asks for a text. Several cells have texts of their own, whatever the file says of them. */
  isPrompt(): boolean {
    return this.IsPlaceHolder() && this.hasOneText();
  }
  protected hasOneText(): boolean {
    return true;
  }

  // Where it lies: all that it stands around answers

  abstract Get_ParentTextTransform(): CMatrix | null;
  abstract GetAbsolutePage(page: number): number;
  abstract GetPagesCount(): number;
  protected abstract boundsOn(page: number): CDocumentBounds[];

  GetBoundingRect(): ControlRect {
    const { Left, Top, Right, Bottom } = this.GetContentBounds(0);
    const Transform = this.Get_ParentTextTransform();
    return { X: Left, Y: Top, W: Right - Left, H: Bottom - Top, Page: this.GetAbsolutePage(0), Transform };
  }
  IsEmptyPage(page: number): boolean {
    return this.boundsOn(page).length === 0;
  }
  GetContentBounds(page: number): CDocumentBounds {
    const [first, ...others] = this.boundsOn(page);
    const bounds = first?.Copy() ?? this.usualBounds();
    for (const box of others) bounds.Add(box);
    return bounds;
  }
  protected abstract usualBounds(): CDocumentBounds;
  /** Whoever asks has found something under the point already that it stands around. */
  CheckHitInContentControlByXY(): boolean {
    return true;
  }
}
addMethods(SurroundingControl, groups);

export const CChangesRemovedFromCells = propertyChange(
  historyitem_SdtPr_RemovedFromCells,
  bool,
  (control: SurroundingControl, isRemoved) => {
    control.isRemoved = isRemoved === true;
  },
  { noLayout: true },
);
