/*
 * Describes the tab for formulas as plain data: groups list command names in the order of the
 * ribbon, and commands gives each of these names its icon, texts and action. The actions get the
 * engine as an argument, so the tab keeps no state of its own. Toggles ask the engine through isOn
 * whether they are on, and get the wanted state as the second argument of run. The menu of sums
 * comes from a function apart, since the first tab uses it too, there without a caption.
 */
import { texts } from '../../../../../common/main/lib/util/Locale.ts';
import { openFunctions } from '../functions.ts';
import { showIterationDialog } from '../iterationDialog.ts';
import { NamesDialog } from '../NamesDialog.ts';
import { WatchWindow } from '../WatchWindow.ts';
import { type Command, hasCells, type RibbonTab } from './RibbonTab.ts';

const t = texts('SSE.Views.FormulasTab', {
  textTab: 'Formulas',
  capFunction: 'Insert function',
  tipFunction: 'Find a function, and put it into the formula',
  capSum: 'AutoSum',
  tipSum: 'Add the numbers above or to the left',
  textSum: 'Sum',
  textAverage: 'Average',
  textCount: 'Count numbers',
  textGreatest: 'Greatest',
  textLeast: 'Least',
  textMore: 'More functions…',
  capNames: 'Names',
  tipNames: 'Give cells and values names that formulas can use',
  capAutomatic: 'Automatic',
  tipAutomatic: 'Work formulas out after each change. Else they wait until you calculate.',
  capCalculate: 'Calculate',
  tipCalculate: 'Work out all formulas again',
  tipCalculateSheet: 'Work out the formulas of this sheet again',
  tipIteration: 'Let formulas use their own results',
  tipDate1904: 'Count days from 1904 on',
  tipR1C1: 'Name cells by the numbers of their rows and columns (R1C1)',
  capWatch: 'Watch cells',
  tipWatch: 'Keep an eye on the selected cells',
  capWindow: 'Watched cells',
  tipWindow: 'Show the values of the watched cells',
});

/**
 * The caption is what people read, while the name goes to the engine as it stands. Changing or
 * translating a text therefore leaves the function alone.
 */
const sum = (caption: string, name: string): NonNullable<Command['menu']>[number] => ({
  caption,
  run: (api) => api.kwe_autoSum(name),
});

/** Sums and their like, for the first tab too. */
export const sumCommand = (caption?: string): Command => ({
  icon: 'btn-sum',
  hint: t.tipSum,
  ...(caption && { caption }),
  menu: [
    sum(t.textSum, 'SUM'),
    sum(t.textAverage, 'AVERAGE'),
    sum(t.textCount, 'COUNT'),
    sum(t.textGreatest, 'MAX'),
    sum(t.textLeast, 'MIN'),
    { caption: t.textMore, isForTyping: true, run: openFunctions },
  ],
});

/**
 * A new command needs its name in groups and an entry under the same name in commands.
 */
export const formulasTab = (): RibbonTab => ({
  action: 'formulas',
  caption: t.textTab,
  dataHintTitle: 'M',
  isShown: hasCells,
  groups: [
    ['insertfunction autosum'],
    ['names'],
    ['calcautomatic calculate'],
    ['calculatesheet date1904', 'iteration r1c1'],
    ['watchcells watchwindow'],
  ],
  commands: {
    insertfunction: {
      icon: 'btn-formulas',
      hint: t.tipFunction,
      caption: t.capFunction,
      isForTyping: true,
      run: openFunctions,
    },
    autosum: sumCommand(t.capSum),
    names: { icon: 'btn-names', hint: t.tipNames, caption: t.capNames, run: (api) => void new NamesDialog(api).show() },
    calcautomatic: {
      icon: 'btn-calc-automatic',
      hint: t.tipAutomatic,
      caption: t.capAutomatic,
      // The button says the opposite of what the engine keeps, so both this line and isOn negate.
      // Switching the button on passes true here and sets "by hand" to false. With one negation
      // less, the button would show the reverse of what it did.
      run: (api, isOn) => api.kwe_setCalculatedByHand(!isOn),
      isOn: (api) => !api.kwe_isCalculatedByHand(),
    },
    calculate: {
      icon: 'btn-calculate',
      hint: t.tipCalculate,
      caption: t.capCalculate,
      isForComments: true,
      run: (api) => api.kwe_calculate(),
    },
    calculatesheet: {
      icon: 'btn-calculate-sheet',
      hint: t.tipCalculateSheet,
      isForComments: true,
      // The argument true narrows the work to the sheet; calculate leaves it out.
      run: (api) => api.kwe_calculate(true),
    },
    date1904: {
      icon: 'btn-date-system',
      hint: t.tipDate1904,
      run: (api, isOn) => api.kwe_setDate1904(isOn),
      isOn: (api) => api.kwe_isDate1904(),
    },
    r1c1: {
      icon: 'btn-r1c1',
      hint: t.tipR1C1,
      run: (api, isOn) => api.kwe_setR1C1Mode(isOn),
      isOn: (api) => api.kwe_isR1C1Mode(),
    },
    iteration: { icon: 'btn-iteration', hint: t.tipIteration, run: showIterationDialog },
    watchcells: { icon: 'btn-watch-add', hint: t.tipWatch, caption: t.capWatch, run: (api) => api.kwe_addWatches() },
    watchwindow: {
      icon: 'btn-watch',
      hint: t.tipWindow,
      caption: t.capWindow,
      isForComments: true,
      // Showing the window gives a result that nobody here waits for, and void says so.
      run: (api) => void new WatchWindow(api).show(),
    },
  },
});
