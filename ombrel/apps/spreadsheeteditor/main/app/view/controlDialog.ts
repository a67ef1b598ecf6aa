/*
 * Asks for the settings of a form control on the sheet, be it a new one or the selected one. The
 * engine supplies the starting settings in both cases, and the kind in them decides which fields
 * are shown. Numbers are edited as text, checked, and turned back into numbers before the settings
 * go to the engine, which adds a control or changes the selected one.
 */
import type { ControlSettings } from '#pravik/cell/controls/controlSettings.ts';
import { ControlKind } from '#pravik/common/base/codes/binary/spreadsheetSheet.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { FormDialog } from '../../../../common/main/lib/view/FormDialog.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.ControlDialog', {
  CheckBox: 'Check box',
  Radio: 'Option button',
  Drop: 'Drop-down list',
  List: 'List box',
  Spin: 'Spin button',
  Scroll: 'Scroll bar',
  Label: 'Label',
  GBox: 'Frame',
  Button: 'Button',
  textText: 'Text',
  textCell: 'Cell that gets the value',
  textEntries: 'Cells with the entries',
  textMin: 'Lowest value',
  textMax: 'Highest value',
  textStep: 'Step',
  textPage: 'Step beside the thumb',
  textSeveral: 'Several entries can be chosen',
  textNewSet: 'Begins a new set of options',
  errorCells: 'Type cells such as B2:B9',
  errorNumber: 'Type a whole number from 0 to 30000',
  errorOrder: 'The highest value is below the lowest one',
});

const { CheckBox, Radio, Drop, List, Spin, Scroll, Label, GBox, Button } = ControlKind;
/** What people can put onto a sheet. */
export const controlKinds = (): readonly (readonly [kind: number, caption: string])[] => [
  [CheckBox, t.CheckBox],
  [Radio, t.Radio],
  [Drop, t.Drop],
  [List, t.List],
  [Spin, t.Spin],
  [Scroll, t.Scroll],
  [Label, t.Label],
  [GBox, t.GBox],
  [Button, t.Button],
];

/**
 * The scale is kept as typed here; the settings have it as numbers.
 */
interface Values {
  readonly text: string;
  readonly entries: string;
  readonly cell: string;
  readonly min: string;
  readonly max: string;
  readonly inc: string;
  readonly page: string;
  readonly isMultiple: boolean;
  readonly isFirstOption: boolean;
}

/** The format of files has no others. */
const highest = 30_000;

/** Asks what a new control of a kind does; with null, the same of the selected one. */
export function showControlDialog(api: Api, newKind: number | null): void {
  const own = newKind === null ? api.kwe_getControl() : api.kwe_getNewControl(newKind);
  // Ends silently if the engine has no settings to offer or the sheet can't be edited.
  if (!own || !api.canEdit()) return;
  const { kind } = own;
  const caption = controlKinds().find(([one]) => one === kind)?.[1] ?? t.Button;
  // The kind is fixed while the dialog is open, so whether a field is shown does not depend on the
  // values.
  const isOf = (...kinds: readonly number[]): { isShown: () => boolean } => ({ isShown: () => kinds.includes(kind) });
  const number = (name: 'min' | 'max' | 'inc' | 'page', label: string, ...kinds: readonly number[]) => ({
    label,
    value: String(own[name]),
    inputMode: 'decimal' as const,
    ...isOf(...kinds),
    // The format is tested before the order: 30001 or "1.5" gives the error for numbers, while a
    // highest value of 5 with a lowest of 10 gives the one for order. The lowest value is read
    // from the dialog at that moment, so an edited one counts.
    check: (text: string) =>
      !/^\d+$/.test(text.trim()) || Number(text) > highest
        ? t.errorNumber
        : name !== 'max' || Number(text) >= Number(dialog.values.min) || t.errorOrder,
  });
  const cells = (label: string, value: string, ...kinds: readonly number[]) => ({
    label,
    value,
    cells: { api },
    ...isOf(...kinds),
    // Empty is allowed: a control need not be tied to cells. Anything else must be a reference
    // that the engine accepts.
    check: (text: string) => !text.trim() || api.kwe_canControl(text) || t.errorCells,
  });
  const dialog: FormDialog<Values> = new FormDialog<Values>(
    caption,
    {
      text: {
        label: t.textText,
        value: newKind === null ? own.text : caption,
        ...isOf(CheckBox, Radio, Label, GBox, Button),
      },
      entries: cells(t.textEntries, own.entries, Drop, List),
      cell: cells(t.textCell, own.cell, CheckBox, Radio, Drop, List, Spin, Scroll),
      min: number('min', t.textMin, Spin, Scroll),
      max: number('max', t.textMax, Spin, Scroll),
      inc: number('inc', t.textStep, Spin, Scroll),
      page: number('page', t.textPage, Scroll),
      isMultiple: { label: t.textSeveral, value: own.isMultiple, ...isOf(List) },
      isFirstOption: { label: t.textNewSet, value: own.isFirstOption, ...isOf(Radio) },
    },
    ({ min, max, inc, page, ...values }, isChanged) => {
      // Number ignores spaces around the digits, just as the check does by trimming.
      const scale = { min: Number(min), max: Number(max), inc: Number(inc), page: Number(page) };
      // The kind comes from the starting settings, since the form has no field for it.
      const settings: ControlSettings = { kind, ...values, ...scale };
      // A new control is added even with untouched proposals; an existing one is left alone unless
      // something was changed.
      if (newKind !== null) api.kwe_addControl(settings);
      else if (isChanged) api.kwe_setControl(settings);
    },
  );
  dialog.show();
}
