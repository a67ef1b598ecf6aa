/*
 * Defines the history changes of the style sheet: a style added or removed, new default properties
 * and new default style ids. Adding and removing mirror each other through StyleChange, the undo
 * of one doing what the redo of the other does. They carry only the id of the style, so the style
 * itself must still be found in g_oTableId when it comes back.
 */
import {
  historyitem_Styles_Add,
  historyitem_Styles_ChangeDefaultParaPr,
  historyitem_Styles_ChangeDefaultStyle,
  historyitem_Styles_ChangeDefaultTextPr,
  historyitem_Styles_Remove,
} from '../../common/base/codes/historyItems.ts';
import { g_oTableId } from '../../common/base/globals.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { nested, text } from '../../common/base/records/kinds.ts';
import { wordRecord } from '../../common/base/records/wordRecord.ts';
import { CParaPr, paraPr } from '../../common/formatting/paragraph/CParaPr.ts';
import { CTextPr, textPr } from '../../common/formatting/text/CTextPr.ts';
import { CChangesBase, registerChange } from '../../common/history/changes/CChangesBase.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import type { CStyle } from './CStyle.ts';
import type { CStyles } from './CStyles.ts';

/** A style that comes into the sheet or leaves it. It stays known, since undo and redo bring it back. */
abstract class StyleChange extends CChangesBase<CStyles> {
  Id: string;

  constructor(styles: CStyles, id = '') {
    super(styles);
    this.Id = id;
  }

  protected add(): void {
    const style = g_oTableId.Get_ById<CStyle>(this.Id);
    // An id that the table doesn't know leaves the sheet as it is, instead of adding an entry
    // without a style.
    if (style) this.Class.Style[this.Id] = style;
  }

  protected remove(): void {
    // Only the sheet loses the style. Its entry in g_oTableId isn't touched here, and add relies
    // on that entry later.
    delete this.Class.Style[this.Id];
  }

  WriteToBinary(writer: CMemory): void {
    writer.WriteString2(this.Id);
  }

  ReadFromBinary(reader: FT_Stream2): void {
    this.Id = reader.GetString2();
  }

  Copy(): this {
    // Goes through the constructor of the actual class, so the copy of a removal is a removal
    // again.
    return new (this.constructor as new (styles: CStyles, id: string) => this)(this.Class, this.Id);
  }
}

export class CChangesStylesAdd extends StyleChange {
  Undo(): void {
    this.remove();
  }

  Redo(): void {
    this.add();
  }

  CreateReverseChange(): CChangesBase<CStyles> {
    // The class is declared further down, which works because the name is read only when this
    // method runs.
    return new CChangesStylesRemove(this.Class, this.Id);
  }
}
registerChange(historyitem_Styles_Add, CChangesStylesAdd);

export class CChangesStylesRemove extends StyleChange {
  Undo(): void {
    this.add();
  }

  Redo(): void {
    this.remove();
  }

  CreateReverseChange(): CChangesBase<CStyles> {
    return new CChangesStylesAdd(this.Class, this.Id);
  }
}
registerChange(historyitem_Styles_Remove, CChangesStylesRemove);

export const CChangesStylesDefaultTextPr = propertyChange(
  historyitem_Styles_ChangeDefaultTextPr,
  textPr,
  (styles: CStyles, value) => {
    // An unset value becomes an empty record, so code that reads the defaults needn't expect null.
    styles.Default.TextPr = value ?? new CTextPr();
    styles.OnChangeDefaultTextPr();
  },
);

export const CChangesStylesDefaultParaPr = propertyChange(
  historyitem_Styles_ChangeDefaultParaPr,
  paraPr,
  (styles: CStyles, value) => {
    styles.Default.ParaPr = value ?? new CParaPr();
    styles.OnChangeDefaultTextPr();
  },
);

/** The styles of what names none, by their ids. */
export class DefaultStyleIds extends wordRecord({ Paragraph: text, Character: text, Table: text, Numbering: text }) {}

export const CChangesStylesDefaultStyle = propertyChange(
  historyitem_Styles_ChangeDefaultStyle,
  nested<DefaultStyleIds>(() => DefaultStyleIds),
  (styles: CStyles, ids) => {
    // A change without ids leaves the present defaults in force.
    if (ids) styles.takeDefaultIds(ids);
  },
);
