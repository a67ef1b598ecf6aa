import { bare, bool, byte, given, list, long, nested, text } from '../../common/base/records/kinds.ts';
import { wordRecord } from '../../common/base/records/wordRecord.ts';
import { ValueRecord } from '../../common/formatting/ValueRecord.ts';

// Settings of the form fields of older documents. They stand at the character where such a field begins.

export class FFCheckBox extends wordRecord(
  { checked: bool, default: bool, /** In half points. */ size: long, sizeAuto: bool },
  ValueRecord,
) {}

export class FFDropDown extends wordRecord(
  { default: long, result: long, list: given(bare(list(text)), () => []) },
  ValueRecord,
) {}

export class FFTextInput extends wordRecord(
  { default: text, format: text, type: byte, maxLength: long },
  ValueRecord,
) {}

/** A text of its own, or the name of a building block that has it. */
export class FFDataText extends wordRecord({ type: byte, val: text }, ValueRecord) {}

export class FFData extends wordRecord(
  {
    calcOnExit: bool,
    checkBox: nested(() => FFCheckBox),
    ddList: nested(() => FFDropDown),
    enabled: bool,
    entryMacro: text,
    exitMacro: text,
    helpText: nested(() => FFDataText),
    label: long,
    name: text,
    statusText: nested(() => FFDataText),
    tabIndex: long,
    textInput: nested(() => FFTextInput),
  },
  ValueRecord,
) {
  initCheckBox(): void {
    this.checkBox = new FFCheckBox();
  }

  /** A box that nobody has touched yet shows its default. */
  isCheckBoxChecked(): boolean {
    return this.checkBox?.checked ?? this.checkBox?.default ?? false;
  }

  /** As large as the text around it. */
  isCheckBoxAutoSize(): boolean {
    return this.checkBox?.sizeAuto ?? this.checkBox?.size === undefined;
  }

  /** In points. */
  getCheckBoxSize(): number {
    return (this.checkBox?.size ?? 20) / 2;
  }
}
