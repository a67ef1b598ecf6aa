/*
 * Supplies the methods that edit the fields of a style, so that a history entry goes with the
 * write. Where a field holds a group of properties, the setter first builds a fresh record from
 * the value, then passes it to change with the matching class from styleChanges. Names such as
 * SetNext only pass on to Set_Next. Set_ParaPr differs from the rest: it skips equal properties
 * and can also tie a level of a list to the style.
 */
import { History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import { CTableCellPr } from '../../common/formatting/table/CTableCellPr.ts';
import { CTablePr } from '../../common/formatting/table/CTablePr.ts';
import { CTableRowPr } from '../../common/formatting/table/CTableRowPr.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { PropertyChangeClass } from '../../common/history/changes/CChangesBaseProperty.ts';
import type { CStyle } from './CStyle.ts';
import { CTableStylePr } from './CTableStylePr.ts';
import type { ConditionalPart } from './conditionalParts.ts';
import { currentStyledDocument } from './documentLinks.ts';
import * as changes from './styleChanges.ts';

type Maybe<T> = T | null | undefined;

/** Records the change of a field, and makes it. */
function change<Value>(
  style: CStyle,
  Change: PropertyChangeClass<CStyle, Value>,
  name: keyof CStyle,
  value: Maybe<Value>,
): void {
  // The old value has to be read before setField overwrites it, or undo would have nothing to go
  // back to. Values aren't compared here, so setting the same one again is recorded too.
  History.Add(new Change(style, style[name] as Maybe<Value>, value));
  style.setField(name, value);
}

/** A record of its own, from another one or from a plain object. */
function recordFrom<T extends { Set_FromObject(plain?: object | null): void }>(
  Class: new () => T,
  value: Maybe<object>,
): T {
  // Null and unset values also end in a new record, so the setters that use this never store null
  // in their field.
  const record = new Class();
  record.Set_FromObject(value);
  return record;
}

/**
 * The part is replaced as a whole: what the value leaves out isn't taken over from the former
 * part.
 */
const changePart = (style: CStyle, name: ConditionalPart, value: Maybe<object>): void =>
  change(style, changes.partChanges[name], name, recordFrom(CTableStylePr, value));

/** Every change of a style is recorded. Properties are taken as records or as plain objects, and copied. */
export const styleSetters = methodsOf<CStyle>()({
  Set_Name(value: Maybe<string>): void {
    change(this, changes.CChangesStyleName, 'Name', value);
  },

  // Takes the id of a style, not its name; dropStyles follows these ids from style to style to
  // find a base that remains.
  Set_BasedOn(value: Maybe<string>): void {
    change(this, changes.CChangesStyleBasedOn, 'BasedOn', value);
  },

  SetBasedOn(value: Maybe<string>): void {
    this.Set_BasedOn(value);
  },

  Set_Next(value: Maybe<string>): void {
    change(this, changes.CChangesStyleNext, 'Next', value);
  },

  SetNext(value: Maybe<string>): void {
    this.Set_Next(value);
  },

  // Sets this side only. Code that pairs two styles must call it on both, as
  // Create_StyleFromInterface does, because formatStyle and Remove_StyleFromInterface check that
  // the other style links back.
  Set_Link(value: Maybe<string>): void {
    change(this, changes.CChangesStyleLink, 'Link', value);
  },

  SetLink(value: Maybe<string>): void {
    this.Set_Link(value);
  },

  Set_Type(value: Maybe<number>): void {
    change(this, changes.CChangesStyleType, 'Type', value);
  },

  Set_UiPriority(value: Maybe<number>): void {
    change(this, changes.CChangesStyleUiPriority, 'uiPriority', value);
  },

  SetUiPriority(value: Maybe<number>): void {
    this.Set_UiPriority(value);
  },

  Set_QFormat(value: Maybe<boolean>): void {
    change(this, changes.CChangesStyleQFormat, 'qFormat', value);
  },

  SetQFormat(value: Maybe<boolean>): void {
    this.Set_QFormat(value);
  },

  Set_Hidden(value: Maybe<boolean>): void {
    change(this, changes.CChangesStyleHidden, 'hidden', value);
  },

  SetHidden(value: Maybe<boolean>): void {
    this.Set_Hidden(value);
  },

  Set_SemiHidden(value: Maybe<boolean>): void {
    change(this, changes.CChangesStyleSemiHidden, 'semiHidden', value);
  },

  SetSemiHidden(value: Maybe<boolean>): void {
    this.Set_SemiHidden(value);
  },

  Set_UnhideWhenUsed(value: Maybe<boolean>): void {
    change(this, changes.CChangesStyleUnhideWhenUsed, 'unhideWhenUsed', value);
  },

  SetUnhideWhenUsed(value: Maybe<boolean>): void {
    this.Set_UnhideWhenUsed(value);
  },

  // Replaces the former properties instead of merging: after { Bold: true }, a font size that the
  // style had before is not carried over.
  Set_TextPr(value: Maybe<object>): void {
    change(this, changes.CChangesStyleTextPr, 'TextPr', recordFrom(CTextPr, value));
  },

  SetTextPr(value: Maybe<object>): void {
    this.Set_TextPr(value);
  },

  /** With `isHandleNumbering`, a list that the properties name numbers the paragraphs of this style from then on. */
  Set_ParaPr(value: Maybe<object>, isHandleNumbering = false): void {
    // Built first, so that the NumPr assigned further down goes into this record and not into the
    // caller's.
    const paraPr = recordFrom(CParaPr, value);
    // Read from the value as it was passed in. The instanceof test below therefore lets only a
    // real NumPr change a list; one given as a plain object does not.
    const list = (value as CParaPr | undefined)?.NumPr;
    if (isHandleNumbering && list instanceof NumPr && list.IsValid()) {
      const { NumId, Lvl = 0 } = list;
      // Without a current document, or a list of this id in it, the properties are stored but no
      // level is changed.
      const num = currentStyledDocument()?.GetNumbering()?.GetNum(NumId!);
      const level = num?.GetLvl(Lvl)?.Copy();
      if (num && level) {
        // The tie goes both ways: the level names this style, and the style's NumPr names the list
        // and level. The level is a copy that SetLvl puts in place, so the one in the list isn't
        // edited directly.
        level.SetPStyle(this.Id);
        num.SetLvl(level, Lvl);
        // Writes the level out, so a list given without one is stored with level 0.
        paraPr.NumPr = new NumPr(NumId, Lvl);
      }
    }
    // Equal properties leave no entry for the style, though the level above has been set by then.
    if (!this.ParaPr.Is_Equal(paraPr)) change(this, changes.CChangesStyleParaPr, 'ParaPr', paraPr);
  },

  SetParaPr(value: Maybe<object>): void {
    this.Set_ParaPr(value);
  },

  /** Puts the paragraphs of this style into a list, or out of any. */
  SetNumPr(numId: string | null, level?: number): void {
    // A copy is needed: if the style's own record were edited, Set_ParaPr would compare it with
    // its equal and record nothing.
    const paraPr = this.ParaPr.Copy();
    // Null and an empty id both take the style out of its list.
    paraPr.NumPr = numId ? new NumPr(numId, level) : undefined;
    // Numbering isn't handled in this call, so the level doesn't learn of the style; giveList sets
    // that itself on a list that it creates.
    this.Set_ParaPr(paraPr);
  },

  Set_TablePr(value: Maybe<object>): void {
    change(this, changes.CChangesStyleTablePr, 'TablePr', recordFrom(CTablePr, value));
  },

  Set_TableRowPr(value: Maybe<object>): void {
    change(this, changes.CChangesStyleTableRowPr, 'TableRowPr', recordFrom(CTableRowPr, value));
  },

  Set_TableCellPr(value: Maybe<object>): void {
    change(this, changes.CChangesStyleTableCellPr, 'TableCellPr', recordFrom(CTableCellPr, value));
  },

  // This setter and the ones below must keep the form Set_ plus the name of the part, since
  // callers such as the random test build the method name from it.
  Set_TableBand1Horz(value: Maybe<object>): void {
    changePart(this, 'TableBand1Horz', value);
  },

  Set_TableBand1Vert(value: Maybe<object>): void {
    changePart(this, 'TableBand1Vert', value);
  },

  Set_TableBand2Horz(value: Maybe<object>): void {
    changePart(this, 'TableBand2Horz', value);
  },

  Set_TableBand2Vert(value: Maybe<object>): void {
    changePart(this, 'TableBand2Vert', value);
  },

  Set_TableFirstCol(value: Maybe<object>): void {
    changePart(this, 'TableFirstCol', value);
  },

  Set_TableFirstRow(value: Maybe<object>): void {
    changePart(this, 'TableFirstRow', value);
  },

  Set_TableLastCol(value: Maybe<object>): void {
    changePart(this, 'TableLastCol', value);
  },

  Set_TableLastRow(value: Maybe<object>): void {
    changePart(this, 'TableLastRow', value);
  },

  Set_TableTLCell(value: Maybe<object>): void {
    changePart(this, 'TableTLCell', value);
  },

  Set_TableTRCell(value: Maybe<object>): void {
    changePart(this, 'TableTRCell', value);
  },

  Set_TableBLCell(value: Maybe<object>): void {
    changePart(this, 'TableBLCell', value);
  },

  Set_TableBRCell(value: Maybe<object>): void {
    changePart(this, 'TableBRCell', value);
  },

  Set_TableWholeTable(value: Maybe<object>): void {
    changePart(this, 'TableWholeTable', value);
  },
});
