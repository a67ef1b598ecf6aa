/*
 * Shows a form with the finer settings of the sparkline group in the active cell and writes them
 * back in one change. Numbers are edited as text, written and read by the engine, and turned into
 * numbers again only when the form is confirmed. Which fields are seen depends on the type of the
 * sparklines and on the kind of axis chosen in the form. Nothing is sent if nothing was changed.
 */
import { c_oKweSparklineAxisMinMax, c_oKweSparklineType } from '#pravik/common/base/codes/binary/spreadsheetRules.ts';
import { DISP_BLANKS_AS_GAP, DISP_BLANKS_AS_SPAN, DISP_BLANKS_AS_ZERO } from '#pravik/common/charts/model/constants.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { FormDialog } from '../../../../common/main/lib/view/FormDialog.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.SparklineSettings', {
  textTitle: 'Sparklines',
  textWidth: 'Width of the line, in points',
  textEmpty: 'Empty cells are',
  textZero: 'Shown as zero',
  textGap: 'Left out',
  textSpan: 'Bridged by the line',
  textMin: 'The axis begins at',
  textMax: 'The axis ends at',
  textLeast: 'The lowest value',
  textMost: 'The highest value',
  textLeastOfAll: 'The lowest value of all',
  textMostOfAll: 'The highest value of all',
  textOwn: 'This number',
  textNumber: 'Number',
  textHidden: 'Show hidden cells, too',
  textRightToLeft: 'From right to left',
  textDates: 'Dates of the values, if they are not evenly spaced',
  errorWidth: 'Type a number from 0.25 to 6',
  errorNumber: 'Type a number',
  errorCells: 'Type cells such as B1:F1',
});

/**
 * The values as the form holds them. The line width, both manual ends and the dates are typed
 * text; the other names and types are those of the group, so they can be copied over as they are.
 */
interface Values {
  readonly lineWeight: string;
  readonly displayEmptyCellsAs: number;
  readonly minAxisType: number;
  readonly manualMin: string;
  readonly maxAxisType: number;
  readonly manualMax: string;
  readonly dates: string;
  readonly displayHidden: boolean;
  readonly rightToLeft: boolean;
}

const { Individual, Group, Custom } = c_oKweSparklineAxisMinMax;

/** What the menu of a sparkline has no room for. */
export function showSparklineSettings(api: Api): void {
  const group = api.kwe_getSparklineGroup();
  if (!group || !api.canEdit()) return;
  // Text that can't be read becomes NaN, which fails every comparison, so the checks need no case
  // of their own for it.
  const numberOf = (text: string): number => api.kwe_readNumber(text) ?? Number.NaN;
  const isNumber = (text: string): true | string => !Number.isNaN(numberOf(text)) || t.errorNumber;
  // A group without a type counts as a line here, and it has an axis by the next line, too.
  const isLine = (group.type ?? c_oKweSparklineType.Line) === c_oKweSparklineType.Line;
  const hasAxis = group.type !== c_oKweSparklineType.Stacked;
  // Describes the choice for one end of the axis. Both ends offer the same three kinds and differ
  // in their captions; an end without a kind counts as individual.
  const end = (label: string, value: number | null, captions: readonly [string, string]) => ({
    label,
    value: value ?? Individual,
    options: [
      [Individual, captions[0]],
      [Group, captions[1]],
      [Custom, t.textOwn],
    ] as const,
    isShown: () => hasAxis,
  });
  new FormDialog<Values>(
    t.textTitle,
    {
      lineWeight: {
        label: t.textWidth,
        value: api.kwe_writeNumber(group.lineWeight ?? 0.75),
        inputMode: 'decimal',
        isShown: () => isLine,
        // Both limits are allowed: 0.25 and 6 pass, 0.2 and 7 don't, and unreadable text fails as
        // NaN.
        check: (text) => (numberOf(text) >= 0.25 && numberOf(text) <= 6) || t.errorWidth,
      },
      displayEmptyCellsAs: {
        label: t.textEmpty,
        value: group.displayEmptyCellsAs ?? DISP_BLANKS_AS_ZERO,
        options: [
          [DISP_BLANKS_AS_GAP, t.textGap],
          [DISP_BLANKS_AS_ZERO, t.textZero],
          ...(isLine ? [[DISP_BLANKS_AS_SPAN, t.textSpan] as const] : []),
        ],
      },
      minAxisType: end(t.textMin, group.minAxisType, [t.textLeast, t.textLeastOfAll]),
      manualMin: {
        label: t.textNumber,
        value: api.kwe_writeNumber(group.manualMin ?? 0),
        inputMode: 'decimal',
        // Gets the current values of the form, so the number is shown only while "This number" is
        // chosen above it.
        isShown: ({ minAxisType }) => hasAxis && minAxisType === Custom,
        check: isNumber,
      },
      maxAxisType: end(t.textMax, group.maxAxisType, [t.textMost, t.textMostOfAll]),
      manualMax: {
        label: t.textNumber,
        value: api.kwe_writeNumber(group.manualMax ?? 0),
        inputMode: 'decimal',
        isShown: ({ maxAxisType }) => hasAxis && maxAxisType === Custom,
        check: isNumber,
      },
      dates: {
        label: t.textDates,
        value: (group.dateAxis && group.f) || '',
        cells: { api },
        // Blank text is allowed and means that the values have no dates.
        check: (text) => !text.trim() || api.kwe_canControl(text) || t.errorCells,
      },
      displayHidden: { label: t.textHidden, value: group.displayHidden ?? false },
      rightToLeft: { label: t.textRightToLeft, value: group.rightToLeft ?? false },
    },
    ({ lineWeight, manualMin, manualMax, dates, ...values }, isChanged) =>
      isChanged &&
      api.kwe_changeSparklines((one) => {
        // The converted fields come last and complete the copied ones. A manual end is kept only
        // with its own kind: 5 typed for the lowest value and then a switch to "The lowest value"
        // stores null. The date axis is on exactly when there is text for its cells, so the two
        // can't disagree.
        Object.assign(one, values, {
          lineWeight: numberOf(lineWeight),
          manualMin: values.minAxisType === Custom ? numberOf(manualMin) : null,
          manualMax: values.maxAxisType === Custom ? numberOf(manualMax) : null,
          dateAxis: dates.trim() !== '',
          f: dates.trim() || null,
        });
      }),
  ).show();
}
