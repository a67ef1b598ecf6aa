/*
 * Defines the history changes of formula elements: arguments added or removed, formatting of the
 * signs, properties of the element's kind, and review information. The property changes pair a
 * history number and a field kind with a function that puts a value on the element and then tells
 * it or its paragraph what to refresh. Formatting and kind properties end in different follow-up
 * calls, so a new change has to use the matching one. Element files build their own
 * single-property changes with elementPropertyChange.
 */
import * as items from '../../../common/base/codes/historyItems.ts';
import type { FieldKind } from '../../../common/base/records/record.ts';
import { uniFill } from '../../../common/format/fills/CUniFill.ts';
import { ln } from '../../../common/format/lines/CLn.ts';
import { reviewInfo } from '../../../common/formatting/TrackedFormattingChange.ts';
import { CTextPr, highlight, textPr } from '../../../common/formatting/text/CTextPr.ts';
import { registerChange } from '../../../common/history/changes/CChangesBase.ts';
import { type PropertyChangeClass, propertyChange } from '../../../common/history/changes/CChangesBaseProperty.ts';
import type { CParagraphContentBase } from '../../paragraph/items/CParagraphContentBase.ts';
import { ContainerContentChange } from '../../paragraph/items/containerChanges.ts';
import type { CMathContent } from '../content/CMathContent.ts';
import type { CMathBase } from './CMathBase.ts';
import { CMathCtrlPr, type CMathPr } from './CMathPr.ts';

/** Arguments that an element gains or loses. */
export abstract class ElementContentChange extends ContainerContentChange {
  protected override private_OnChange(item: CParagraphContentBase, position: number, isAdded: boolean): void {
    // The base class goes first, then the new argument is adopted, and fillContent comes last
    // because elements derive state from the finished list: a fraction builds its frames from it,
    // a delimiter its column count.
    super.private_OnChange(item, position, isAdded);
    const element = this.Class as unknown as CMathBase;
    if (isAdded) element.adoptArgument(item as CMathContent);
    // Runs on removal too, so an implementation must cope with fewer arguments than its element
    // normally has.
    element.fillContent();
  }
}

/**
 * The two classes behave alike here and are separate so that each can be registered under its own
 * history number.
 */
export class CChangesMathBaseAddItems extends ElementContentChange {}
export class CChangesMathBaseRemoveItems extends ElementContentChange {}
registerChange(items.historyitem_MathBase_AddItems, CChangesMathBaseAddItems);
registerChange(items.historyitem_MathBase_RemoveItems, CChangesMathBaseRemoveItems);

const formattingChange = <Value>(
  type: number,
  kind: FieldKind<Value>,
  name: 'Unifill' | 'TextFill' | 'TextOutline' | 'HighLight',
): PropertyChangeClass<CMathBase, Value> =>
  propertyChange(type, kind, (element: CMathBase, value) => {
    // CtrPrp is altered in place, one field at a time. A null value becomes undefined, which
    // leaves that field unset.
    Object.assign(element.CtrPrp, { [name]: value ?? undefined });
    element.afterFormattingChange();
  });

export const CChangesMathBaseUnifill = formattingChange(items.historyitem_MathBase_Unifill, uniFill, 'Unifill');
export const CChangesMathBaseTextFill = formattingChange(items.historyitem_MathBase_TextFill, uniFill, 'TextFill');
export const CChangesMathBaseTextOutline = formattingChange(items.historyitem_MathBase_TextOutline, ln, 'TextOutline');
export const CChangesMathBaseHighLight = formattingChange(items.historyitem_MathBase_HighLight, highlight, 'HighLight');

/** All the formatting of the element's signs. */
export const CChangesMathBaseCtrPrp = propertyChange(
  items.historyitem_MathBase_CtrPrp,
  textPr,
  (element: CMathBase, value) => {
    // A copy keeps later edits of the element's formatting out of the value held by the change. No
    // value means empty formatting, not the former one.
    element.CtrPrp = value?.Copy() ?? new CTextPr();
    // CtrPrp is a new object now, so Pr.ctrPr has to be given it as well, or the two would
    // describe different formatting.
    element.Pr.ctrPr.SetRPr(element.CtrPrp);
    element.afterFormattingChange();
  },
);

const elementProperties: FieldKind<CMathPr> = {
  copy: (value) => value.Copy(),
  // Compares the serialised plain objects, so fields set to undefined count as absent, and the
  // order of the fields matters.
  isEqual: (first, second) => JSON.stringify(first.toObject()) === JSON.stringify(second.toObject()),
  write: (writer, value) => value.Write_ToBinary(writer),
  read(reader, owner) {
    // Which fields there are depends on the element's kind, so a copy of its own Pr serves as the
    // object to read into. The change must therefore already know its element when it is read.
    const value = (owner as { Class: CMathBase }).Class.Pr.Copy();
    // Gives the copy its own control properties, so that reading does not write into ones carried
    // over from the element.
    value.ctrPr = new CMathCtrlPr();
    value.Read_FromBinary(reader);
    return value;
  },
};

/** The properties of the element's kind. */
export const CChangesMathBasePr = propertyChange(
  items.historyitem_MathBase_Pr,
  elementProperties,
  (element: CMathBase, value) => {
    // Fields are copied onto the existing Pr, which elements hold as a readonly field. Without a
    // value Pr stays as it is, but the follow-up still runs.
    if (value) Object.assign(element.Pr, value.toObject());
    element.afterPropertyChange();
  },
);

/** The change of one property, by its name. */
export const elementPropertyChange = <Value>(
  type: number,
  kind: FieldKind<Value>,
  name: string,
): PropertyChangeClass<CMathBase, Value> =>
  propertyChange(type, kind, (element: CMathBase, value) => {
    // The name is a plain string that the compiler does not check against Pr, so a misspelt one
    // would quietly create a new field.
    Object.assign(element.Pr, { [name]: value ?? undefined });
    element.afterPropertyChange();
  });

export const CChangesMathBaseReviewInfo = propertyChange(
  items.historyitem_MathBase_ReviewType,
  reviewInfo,
  (element: CMathBase, info) => {
    element.ReviewInfo = info?.Copy();
    // An element may stand outside any paragraph, in which case there are no tracked revisions to
    // update.
    element.Paragraph?.updateTrackRevisions();
  },
);
