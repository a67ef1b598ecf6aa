/*
 * Supplies commands that the first tab mixes with others, keyed by name and without a tab or
 * groups of their own. Most menus are fixed lists whose entries pass one value each to the engine.
 * The menu for turning text is made from the look of the active cell instead, so its ticks follow
 * the selection. Dialogs take over where a choice needs more than one click.
 */
import { stackedLetters } from '#pravik/common/base/codes/cellFormatting.ts';
import { c_oKweChangeTextCaseType as Case } from '#pravik/common/text/textCase.ts';
import { texts } from '../../../../../common/main/lib/util/Locale.ts';
import type { Api } from '../../engine.ts';
import { CellStyleDialog } from '../CellStyleDialog.ts';
import { RulesDialog } from '../RulesDialog.ts';
import { showRuleDialog } from '../ruleDialog.ts';
import { showSeriesDialog } from '../seriesDialog.ts';
import { sumCommand } from './formulasTab.ts';
import { type Command, has, type MenuCommand } from './RibbonTab.ts';

const t = texts('SSE.Views.HomeCommands', {
  tipFill: 'Fill cells from their neighbors',
  textFillDown: 'Down',
  textFillRight: 'Right',
  textFillUp: 'Up',
  textFillLeft: 'Left',
  textSeries: 'Series…',
  tipStyles: 'Cell style',
  tipRules: 'Format cells by what they hold',
  textNewRule: 'New rule…',
  textRules: 'Rules of the sheet…',
  textClearCells: 'Clear the rules of the selected cells',
  textClearSheet: 'Clear all rules of the sheet',
  tipTurn: 'Turn the text or shrink it to fit',
  textNotTurned: 'Horizontal',
  textTurnedUp: 'Slanted upwards',
  textTurnedDown: 'Slanted downwards',
  textUpwards: 'Upwards',
  textDownwards: 'Downwards',
  textStacked: 'Letters below each other',
  textShrink: 'Shrink to fit the cell',
  textFromRight: 'Read from right to left',
  tipCase: 'Change case',
  textSentenceCase: 'Sentence case.',
  textLowerCase: 'lowercase',
  textUpperCase: 'UPPERCASE',
  textEachWord: 'Capitalize Each Word',
  textToggleCase: 'tOGGLE cASE',
});

/**
 * Takes the type of the engine from Command itself, so that these entries go on fitting its menus
 * if the type of run changes. NonNullable is needed because run is optional there.
 */
const direction = (caption: string, name: 'down' | 'right' | 'up' | 'left') => ({
  caption,
  run: (api: Parameters<NonNullable<Command['run']>>[0]) => api.kwe_fill(name),
});
const letters = (caption: string, type: Case) => ({
  caption,
  run: (api: Parameters<NonNullable<Command['run']>>[0]) => api.kwe_changeTextCase(type),
});

/** The text of cells takes any turn, that of drawings quarters alone. */
function turns(api: Api): MenuCommand[] {
  // Read once for each time the menu is made: the ticks and the values that the last two entries
  // will set all come from this one look.
  const look = api.getCellLook();
  // Without a look the angle is undefined and equals none of the angles, so no turn is ticked.
  const turn = (caption: string, angle: number): MenuCommand => ({
    caption,
    isChecked: look?.angle === angle,
    run: () => api.kwe_setTextAngle(angle),
  });
  // Positive angles rise and negative ones fall: 90 reads upwards, -90 downwards.
  const quarters = [turn(t.textNotTurned, 0), turn(t.textUpwards, 90), turn(t.textDownwards, -90)];
  // Leaving here keeps slants, stacked letters, shrinking and the reading direction away from the
  // text of drawings.
  if (api.drawnTexts) return quarters;
  // Without a look both count as off, so a click on either entry switches it on. Otherwise a click
  // sets the reverse of what was read: text that is shrunk gets false.
  const { isShrunk = false, isFromRight = false } = look ?? {};
  return [
    ...quarters,
    turn(t.textTurnedUp, 45),
    turn(t.textTurnedDown, -45),
    turn(t.textStacked, stackedLetters),
    { caption: t.textShrink, isChecked: isShrunk, run: () => api.kwe_setShrink(!isShrunk) },
    { caption: t.textFromRight, isChecked: isFromRight, run: () => api.kwe_setFromRight(!isFromRight) },
  ];
}

/** Commands among the others of the first tab. */
export const homeCommands = (): Readonly<Record<string, Command>> => ({
  fillcells: {
    icon: 'btn-fill-cells',
    hint: t.tipFill,
    menu: [
      direction(t.textFillDown, 'down'),
      direction(t.textFillRight, 'right'),
      direction(t.textFillUp, 'up'),
      direction(t.textFillLeft, 'left'),
      { caption: t.textSeries, run: showSeriesDialog },
    ],
  },
  homesum: sumCommand(),
  cellstyles: { icon: 'btn-cell-styles', hint: t.tipStyles, run: (api) => void new CellStyleDialog(api).show() },
  rules: {
    icon: 'btn-cell-rules',
    hint: t.tipRules,
    menu: [
      { caption: t.textNewRule, run: (api) => showRuleDialog(api) },
      { caption: t.textRules, run: (api) => void new RulesDialog(api).show() },
      { caption: t.textClearCells, isOffered: has('selectedRules'), run: (api) => api.kwe_clearRules(false) },
      { caption: t.textClearSheet, isOffered: has('rules'), run: (api) => api.kwe_clearRules(true) },
    ],
  },
  turntext: { icon: 'btn-turn-text', hint: t.tipTurn, menuFor: turns },
  changecase: {
    icon: 'btn-change-case',
    hint: t.tipCase,
    menu: [
      letters(t.textSentenceCase, Case.SentenceCase),
      letters(t.textLowerCase, Case.LowerCase),
      letters(t.textUpperCase, Case.UpperCase),
      letters(t.textEachWord, Case.CapitalizeWords),
      letters(t.textToggleCase, Case.ToggleCase),
    ],
  },
});
