import type { c_oKweSdtAppearance } from '../../common/base/codes/binary/documentControls.ts';
import { c_oKweSdtLockType, c_oSerSdt } from '../../common/base/codes/binary/documentControls.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import type { CDocumentColor, CDocumentColorA } from '../../common/formatting/CDocumentColor.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { ContentControl } from './ContentControl.ts';
import type { CSdtPr } from './CSdtPr.ts';
import { changeSetting } from './sdtChanges.ts';
import type { DataBinding } from './sdtRecords.ts';

type Maybe<T> = T | null | undefined;

const tableOfContents = 'Table of Contents';

/** The settings of a content control. */
export const sdtSettings = methodsOf<ContentControl>()({
  GetAlias(): string {
    return this.Pr.Alias ?? '';
  },
  SetAlias(alias: Maybe<string>): void {
    changeSetting(this, 'Alias', alias);
  },
  GetTag(): string {
    return this.Pr.Tag ?? '';
  },
  SetTag(tag: Maybe<string>): void {
    changeSetting(this, 'Tag', tag);
  },
  GetLabel(): number | undefined {
    return this.Pr.Label;
  },
  SetLabel(label: Maybe<number>): void {
    changeSetting(this, 'Label', label);
  },
  GetContentControlId(): number | undefined {
    return this.Pr.Id;
  },
  SetContentControlId(id: Maybe<number>): void {
    changeSetting(this, 'Id', id);
  },
  GetContentControlLock(): number {
    return this.Pr.Lock ?? c_oKweSdtLockType.Unlocked;
  },
  SetContentControlLock(lock: Maybe<number>): void {
    changeSetting(this, 'Lock', lock);
  },
  GetAppearance(): number {
    return this.Pr.Appearance;
  },
  SetAppearance(appearance: Maybe<(typeof c_oKweSdtAppearance)[keyof typeof c_oKweSdtAppearance] | number>): void {
    changeSetting(this, 'Appearance', appearance);
  },
  GetColor(): CDocumentColor | undefined {
    return this.Pr.Color;
  },
  SetColor(color: Maybe<CDocumentColor>): void {
    changeSetting(this, 'Color', color);
  },
  getBorderColor(): CDocumentColorA | undefined {
    return this.Pr.BorderColor;
  },
  setBorderColor(color: Maybe<CDocumentColorA>): void {
    changeSetting(this, 'BorderColor', color);
  },
  getShdColor(): CDocumentColorA | undefined {
    return this.Pr.ShdColor;
  },
  setShdColor(color: Maybe<CDocumentColorA>): void {
    changeSetting(this, 'ShdColor', color);
  },
  getDataBinding(): DataBinding | undefined {
    return this.Pr.DataBinding;
  },
  setDataBinding(binding: Maybe<DataBinding>): void {
    changeSetting(this, 'DataBinding', binding);
  },
  SetDocPartObj(category: Maybe<string>, gallery: Maybe<string>, isUnique: Maybe<boolean>): void {
    changeSetting(this, 'DocPartObj', {
      Category: category ?? undefined,
      Gallery: gallery ?? undefined,
      Unique: isUnique ?? undefined,
    });
  },
  IsBuiltInWatermark(): boolean {
    return this.Pr.DocPartObj.Gallery === 'Watermarks';
  },
  IsBuiltInTableOfContents(): boolean {
    return this.Pr.DocPartObj.Gallery === tableOfContents;
  },

  /** What it holds comes from a gallery or from a list of sources, as contents and citations do: it is not filled in. */
  holdsMadeText(): boolean {
    const isOfSources = keptOf(this.Pr).some(
      ({ item }) => item === c_oSerSdt.Citation || item === c_oSerSdt.Bibliography,
    );
    return isOfSources || this.Pr.DocPartObj.Gallery !== undefined;
  },

  /** The formatting that the text of the empty control gets. */
  GetDefaultTextPr(): CTextPr {
    return this.Pr.TextPr;
  },
  SetDefaultTextPr(textPr: Maybe<CTextPr>): void {
    changeSetting(this, 'TextPr', textPr);
  },
  IsContentControlTemporary(): boolean {
    return this.Pr.Temporary;
  },
  SetContentControlTemporary(isTemporary: boolean): void {
    changeSetting(this, 'Temporary', isTemporary);
  },
  GetPlaceholder(): string | undefined {
    return this.Pr.Placeholder;
  },
  SetPlaceholder(name: Maybe<string>): void {
    changeSetting(this, 'Placeholder', name);
  },
  IsPlaceHolder(): boolean {
    return this.Pr.ShowingPlcHdr;
  },
  IsShowingPlcHdr(): boolean {
    return this.Pr.ShowingPlcHdr;
  },
  SetShowingPlcHdr(isShowing: boolean): void {
    changeSetting(this, 'ShowingPlcHdr', isShowing);
  },

  /** Takes over the settings that describe the control, but not its kind. */
  setDescription(given: CSdtPr): void {
    this.SetAlias(given.Alias);
    this.SetTag(given.Tag);
    this.SetLabel(given.Label);
    this.SetContentControlLock(given.Lock);
    this.SetContentControlId(given.Id);
    const { Category, Gallery, Unique } = given.DocPartObj;
    if (Category !== undefined || Gallery !== undefined || Unique !== undefined)
      this.SetDocPartObj(Category, Gallery, Unique);
    if (given.Appearance) this.SetAppearance(given.Appearance);
    if (given.Color) this.SetColor(given.Color);
    if (given.DataBinding) this.setDataBinding(given.DataBinding);
  },

  // What may be done

  /** The lock keeps the control itself from being deleted. */
  CanBeDeleted(): boolean {
    const { Lock } = this.Pr;
    return Lock !== c_oKweSdtLockType.SdtLocked && Lock !== c_oKweSdtLockType.SdtContentLocked;
  },

  /** The lock keeps what the control holds as it is. */
  isContentLocked(): boolean {
    const { Lock } = this.Pr;
    return Lock === c_oKweSdtLockType.ContentLocked || Lock === c_oKweSdtLockType.SdtContentLocked;
  },

  /** The lock keeps the text as it is, its look included; a group leaves that of the controls in it. */
  isLookKept(isOfInner = false): boolean {
    return !this.IsForm() && this.isContentLocked() && !(isOfInner && this.isGroup());
  },

  /** A group keeps its text as it is, but not that of the controls in it: so people make forms of documents. */
  isGroup(): boolean {
    return keptOf(this.Pr).some(({ item }) => item === c_oSerSdt.Group);
  },

  /** Neither the lock nor the kind keeps the content from being typed into. */
  CanBeEdited(): boolean {
    if (this.isClosedForm()) return false;
    if (!this.IsSkipSpecialContentControlLock() && (this.IsCheckBox() || this.IsPicture() || this.IsDropDownList()))
      return false;
    return !this.isContentLocked();
  },

  /** What is written now can be: it belongs to this control's own text, or to a control in a group. */
  isOpen(): boolean {
    return this.CanBeEdited() || (this.isGroup() && this.GetLogicDocument()?.isInControlWithin?.(this) === true);
  },

  IsSkipSpecialContentControlLock(): boolean {
    return Boolean(this.SkipSpecialLock);
  },
  SkipSpecialContentControlLock(isSkip: boolean): void {
    this.SkipSpecialLock = Math.max(0, Number(this.SkipSpecialLock) + (isSkip ? 1 : -1));
  },
});
