import { c_oKweMathInterfaceType, c_oMathMenuAction } from './mathInterface.ts';

/** The element that the interface is told of. */
export interface ShownElement {
  Can_IncreaseArgumentSize(): boolean;
  Can_DecreaseArgumentSize(): boolean;
  Can_InsertForcedBreak(): boolean;
  Can_DeleteForcedBreak(): boolean;
  /** What the element's kind has besides, by the names of its menu object. */
  getMenuFields(): object;
}

/** What the interface learns of the element at the cursor, and, with one field filled, what it wants of it. */
export class CMathMenuBase {
  Type: number = c_oKweMathInterfaceType.Common;
  Action: number = c_oMathMenuAction.None;
  CanIncreaseArgumentSize: boolean;
  CanDecreaseArgumentSize: boolean;
  CanInsertForcedBreak: boolean;
  CanDeleteForcedBreak: boolean;
  readonly CanAlignToCharacter = false;

  constructor(element?: ShownElement | null) {
    this.CanIncreaseArgumentSize = element?.Can_IncreaseArgumentSize() ?? false;
    this.CanDecreaseArgumentSize = element?.Can_DecreaseArgumentSize() ?? false;
    this.CanInsertForcedBreak = element?.Can_InsertForcedBreak() ?? false;
    this.CanDeleteForcedBreak = element?.Can_DeleteForcedBreak() ?? false;
  }

  get_Type(): number {
    return this.Type;
  }
  can_IncreaseArgumentSize(): boolean {
    return this.CanIncreaseArgumentSize;
  }
  can_DecreaseArgumentSize(): boolean {
    return this.CanDecreaseArgumentSize;
  }
  can_InsertManualBreak(): boolean {
    return this.CanInsertForcedBreak;
  }
  can_DeleteManualBreak(): boolean {
    return this.CanDeleteForcedBreak;
  }
  can_AlignToCharacter(): boolean {
    return this.CanAlignToCharacter;
  }
  /** One of the actions of `c_oMathMenuAction`. */
  put_Action(action: number): void {
    this.Action |= action;
  }
  increase_ArgumentSize(): void {
    this.Action |= c_oMathMenuAction.IncreaseArgumentSize;
  }
  decrease_ArgumentSize(): void {
    this.Action |= c_oMathMenuAction.DecreaseArgumentSize;
  }
  insert_ManualBreak(): void {
    this.Action |= c_oMathMenuAction.InsertForcedBreak;
  }
  delete_ManualBreak(): void {
    this.Action |= c_oMathMenuAction.DeleteForcedBreak;
  }
}
