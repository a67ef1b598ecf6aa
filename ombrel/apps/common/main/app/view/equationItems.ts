/*
 * Turns an element of an equation into descriptions of menu items, without building the menu or
 * touching the engine. Tables keyed by element type name the fields that can change and their
 * values; equationItems reads the present values from the element to set the check marks. Each
 * description carries a type, a method name and mostly a value, with which the click handler later
 * makes an object from equationMenus and calls the method. Groups come first, then accents, single
 * choices, switches and finally actions.
 */
import { CMathMenuBase } from '#pravik/word/math/menu/CMathMenuBase.ts';
import * as menus from '#pravik/word/math/menu/elementMenus.ts';
import {
  c_oKweMathInterfaceMatrixMatrixAlign as alignments,
  c_oKweMathInterfaceBarPos as barPlaces,
  c_oMathMenuAction as cellActions,
  c_oKweMathInterfaceMatrixColumnAlign as columnAlignments,
  c_oKweMathInterfaceFraction as fractions,
  c_oKweMathInterfaceGroupCharPos as groupPlaces,
  c_oKweMathInterfaceLimitPos as limitPlaces,
  c_oKweMathInterfaceNaryLimitLocation as limits,
  c_oKweMathInterfaceMatrixRowRule as rules,
  c_oKweMathInterfaceScript as scripts,
  c_oKweMathInterfaceType as types,
} from '#pravik/word/math/menu/mathInterface.ts';
import { texts } from '../../lib/util/Locale.ts';

const t = texts('DE.Views.EquationMenu', {
  txtFractionStacked: 'Stacked fraction',
  txtFractionSkewed: 'Skewed fraction',
  txtFractionLinear: 'Linear fraction',
  txtFractionNoBar: 'Fraction without a bar',
  txtSuperscript: 'Superscript',
  txtSubscript: 'Subscript',
  txtScriptsAfter: 'Scripts behind the text',
  txtScriptsBefore: 'Scripts before the text',
  txtNoScripts: 'No scripts',
  txtDegree: 'Degree',
  txtLimitsOver: 'Limits above and below',
  txtLimitsBeside: 'Limits at the side',
  txtUpperLimit: 'Upper limit',
  txtLowerLimit: 'Lower limit',
  txtOpeningBracket: 'Opening bracket',
  txtClosingBracket: 'Closing bracket',
  txtStretchBrackets: 'Stretch brackets',
  txtMatchBrackets: 'Fit brackets to the content',
  txtRemoveBrackets: 'Remove the brackets',
  txtInsertSection: 'Insert a section behind',
  txtDeleteSection: 'Delete the section',
  txtOver: 'Above the text',
  txtUnder: 'Below the text',
  txtTopBorder: 'Top border',
  txtBottomBorder: 'Bottom border',
  txtLeftBorder: 'Left border',
  txtRightBorder: 'Right border',
  txtStrikeHorizontal: 'Horizontal line through it',
  txtStrikeVertical: 'Vertical line through it',
  txtStrikeDown: 'Line from the upper left corner',
  txtStrikeUp: 'Line from the lower left corner',
  txtPlaceholders: 'Placeholders',
  txtMatrixAlign: 'Place beside the text',
  txtColumnAlign: 'Align the column',
  txtInsertRow: 'Insert a row below',
  txtInsertColumn: 'Insert a column behind',
  txtDeleteRow: 'Delete the row',
  txtDeleteColumn: 'Delete the column',
  txtRowGap: 'Distance of the rows',
  txtColumnGap: 'Distance of the columns',
  txtTop: 'Top',
  txtMiddle: 'Middle',
  txtBottom: 'Bottom',
  txtLeft: 'Left',
  txtCenter: 'Center',
  txtRight: 'Right',
  txtSingle: 'Single',
  txtOneAndHalf: 'One and a half',
  txtDouble: 'Double',
  txtAccent: 'Accent',
  txtIncreaseArgument: 'Larger argument',
  txtDecreaseArgument: 'Smaller argument',
  txtInsertBreak: 'Insert a line break',
  txtDeleteBreak: 'Remove the line break',
});
/**
 * Ties the tables to the texts, so that a caption missing there fails when types are checked.
 */
type TextName = keyof typeof t;

/** What an item of the menu asks of the engine: a method of the object for this type, with its value. */
export interface EquationProps {
  /**
   * Key into equationMenus. It is usually the element's own type, but Common for the actions that
   * any element may offer.
   */
  type: number;
  /**
   * Looked up by name on the new object, so the compiler does not notice a misspelt one.
   */
  callback: string;
  value?: unknown;
}

/**
 * Spread as a whole into the options of a MenuItem, so these names have to be ones it understands.
 */
export interface EquationItem {
  caption: string;
  equationProps: EquationProps;
  checkable: boolean;
  checked: boolean;
}

/** Items that stand in a menu of their own. */
export interface EquationGroup {
  caption: string;
  items: EquationItem[];
}

/** A field of an element, and what it can be. */
type Choice = readonly [field: string, ...values: (readonly [value: number, text: TextName])[]];
/** The same for elements with several such fields. */
type NamedChoice = readonly [caption: TextName, ...Choice];
/** What shows or not; the names of most fields say that it hides. */
type Switch = readonly [field: string, text: TextName];

/**
 * The enumerations for bars, limits and group characters are separate; each caller passes its own,
 * so that the right numbers reach the engine.
 */
const overAndUnder = (field: string, { Top, Bottom }: { Top: number; Bottom: number }): Choice => [
  field,
  [Top, 'txtOver'],
  [Bottom, 'txtUnder'],
];

/**
 * One field per type, whose values stand directly in the menu. The field's name serves twice: it
 * is read from the element as it is, and written through the method with put_ before it.
 */
const choices: Readonly<Record<number, Choice | undefined>> = {
  [types.Fraction]: [
    'FractionType',
    [fractions.Bar, 'txtFractionStacked'],
    [fractions.Skewed, 'txtFractionSkewed'],
    [fractions.Linear, 'txtFractionLinear'],
    [fractions.NoBar, 'txtFractionNoBar'],
  ],
  [types.Script]: [
    'ScriptType',
    [scripts.Sup, 'txtSuperscript'],
    [scripts.Sub, 'txtSubscript'],
    [scripts.SubSup, 'txtScriptsAfter'],
    [scripts.PreSubSup, 'txtScriptsBefore'],
    [scripts.None, 'txtNoScripts'],
  ],
  [types.LargeOperator]: ['LimLoc', [limits.UndOvr, 'txtLimitsOver'], [limits.SubSup, 'txtLimitsBeside']],
  [types.Bar]: overAndUnder('Pos', barPlaces),
  [types.Limit]: overAndUnder('Pos', limitPlaces),
  [types.GroupChar]: overAndUnder('Pos', groupPlaces),
};

const distances = [
  [rules.Single, 'txtSingle'],
  [rules.OneAndHalf, 'txtOneAndHalf'],
  [rules.Double, 'txtDouble'],
] as const;
const places = [
  [alignments.Top, 'txtTop'],
  [alignments.Center, 'txtMiddle'],
  [alignments.Bottom, 'txtBottom'],
] as const;

/**
 * Types with several fields to choose from. Each field gets a submenu, since values such as single
 * and double would be unclear without the caption above them.
 */
const groups: Readonly<Record<number, readonly NamedChoice[] | undefined>> = {
  [types.Matrix]: [
    ['txtMatrixAlign', 'MatrixAlign', ...places],
    [
      'txtColumnAlign',
      'ColumnAlign',
      [columnAlignments.Left, 'txtLeft'],
      [columnAlignments.Center, 'txtCenter'],
      [columnAlignments.Right, 'txtRight'],
    ],
    ['txtRowGap', 'RowRule', ...distances],
    ['txtColumnGap', 'ColumnRule', ...distances],
  ],
  [types.EqArray]: [
    ['txtMatrixAlign', 'BaseJc', ...places],
    ['txtRowGap', 'RowRule', ...distances],
  ],
};

const rowActions = [
  [cellActions.InsertMatrixRow, 'txtInsertRow'],
  [cellActions.DeleteMatrixRow, 'txtDeleteRow'],
] as const;
const matrixActions = [
  [cellActions.InsertMatrixRow, 'txtInsertRow'],
  [cellActions.InsertMatrixColumn, 'txtInsertColumn'],
  [cellActions.DeleteMatrixRow, 'txtDeleteRow'],
  [cellActions.DeleteMatrixColumn, 'txtDeleteColumn'],
] as const;

/** Marks over letters: dots, a hat, a check, accents, a breve, a tilde, bars and arrows. */
const accents = [0x307, 0x308, 0x20db, 0x302, 0x30c, 0x301, 0x300, 0x306, 0x303, 0x305, 0x33f, 0x20d6, 0x20d7, 0x20e1];
/** What a mark is shown over. */
const letter = 'a';

/**
 * The start of a name matters: a field beginning with Hide gets its check mark when it is false,
 * any other when it is true. A new row has to keep to this.
 */
const switches: Readonly<Record<number, readonly Switch[] | undefined>> = {
  [types.Radical]: [['HideDegree', 'txtDegree']],
  [types.LargeOperator]: [
    ['HideUpper', 'txtUpperLimit'],
    ['HideLower', 'txtLowerLimit'],
  ],
  [types.Delimiter]: [
    ['HideBegOper', 'txtOpeningBracket'],
    ['HideEndOper', 'txtClosingBracket'],
    ['Grow', 'txtStretchBrackets'],
    ['MatchBrackets', 'txtMatchBrackets'],
  ],
  [types.BorderBox]: [
    ['HideTop', 'txtTopBorder'],
    ['HideBottom', 'txtBottomBorder'],
    ['HideLeft', 'txtLeftBorder'],
    ['HideRight', 'txtRightBorder'],
    ['HideHor', 'txtStrikeHorizontal'],
    ['HideVer', 'txtStrikeVertical'],
    ['HideTopLTR', 'txtStrikeDown'],
    ['HideTopRTL', 'txtStrikeUp'],
  ],
  [types.Matrix]: [['HidePlaceholder', 'txtPlaceholders']],
};

/** The engine's objects by the types of elements. */
export const equationMenus: Readonly<Record<number, (new () => CMathMenuBase) | undefined>> = {
  [types.Accent]: menus.CMathMenuAccent,
  [types.BorderBox]: menus.CMathMenuBorderBox,
  [types.Box]: menus.CMathMenuBox,
  [types.Bar]: menus.CMathMenuBar,
  [types.Script]: menus.CMathMenuScript,
  [types.Fraction]: menus.CMathMenuFraction,
  [types.Limit]: menus.CMathMenuLimit,
  [types.Matrix]: menus.CMathMenuMatrix,
  [types.EqArray]: menus.CMathMenuEqArray,
  [types.LargeOperator]: menus.CMathMenuNary,
  [types.Delimiter]: menus.CMathMenuDelimiter,
  [types.GroupChar]: menus.CMathMenuGroupCharacter,
  [types.Radical]: menus.CMathMenuRadical,
  [types.Common]: CMathMenuBase,
};

/** What can be changed of the element at the cursor. */
export function equationItems(element: CMathMenuBase): (EquationItem | EquationGroup)[] {
  const type = element.get_Type();
  // The tables name fields by strings, so the element is read as a plain record. A field it does
  // not have gives undefined, which the code below must bear.
  const now = element as unknown as Readonly<Record<string, unknown>>;
  // The field RowRule, for instance, becomes the method put_RowRule, and the item is checked if
  // its value equals the element's present one.
  const choice = (caption: string, name: string, value: number): EquationItem => ({
    caption,
    equationProps: { type, callback: `put_${name}`, value },
    checkable: true,
    checked: value === now[name],
  });
  // A type without groups starts with an empty list. A matrix gets four submenus, an equation
  // array two.
  const items: (EquationItem | EquationGroup)[] = (groups[type] ?? []).map(([caption, name, ...options]) => ({
    caption: t[caption],
    items: options.map(([value, text]) => choice(t[text], name, value)),
  }));
  // Each caption is the letter with the combining mark behind it: with 0x302 it reads â. The code
  // of the mark is itself the value sent.
  if (type === types.Accent)
    items.push({
      caption: t.txtAccent,
      items: accents.map((code) => choice(letter + String.fromCodePoint(code), 'Accent', code)),
    });
  // A type without a choice leaves values empty, so nothing is added below. For a skewed fraction
  // the present value is found among the four, all four are added and the second is checked.
  const [field, ...values] = choices[type] ?? [''];
  // Compared with false itself, because most elements lack these fields, and undefined must not
  // count as fixed.
  const isFixed = now['bCanChangeLimLoc'] === false || now['bCanChangePos'] === false;
  // An element of another sort than all of these has no choice.
  if (!isFixed && values.some(([value]) => value === now[field]))
    for (const [value, text] of values) items.push(choice(t[text], field, value));
  for (const [name, text] of switches[type] ?? []) {
    // The value is the opposite of the present one, fixed when the menu is built. With HideDegree
    // true, the item is unchecked and a click calls put_HideDegree(false); with Grow true, it is
    // checked and a click sends false.
    const equationProps = { type, callback: `put_${name}`, value: !now[name] };
    items.push({
      caption: t[text],
      equationProps,
      checkable: true,
      checked: Boolean(now[name]) !== name.startsWith('Hide'),
    });
  }
  // For actions, which are done once and have no state to show.
  const add = (text: TextName, equationProps: EquationProps): void => {
    items.push({ caption: t[text], equationProps, checkable: false, checked: false });
  };
  if (type === types.Matrix)
    for (const [value, text] of matrixActions) add(text, { type, callback: 'put_Action', value });
  if (type === types.EqArray)
    for (const [value, text] of rowActions) add(text, { type, callback: 'put_Action', value });
  if (type === types.Delimiter) {
    add('txtInsertSection', { type, callback: 'put_Action', value: cellActions.InsertArgument });
    // Deleting is offered only while there is more than a single section.
    if (!now['bSingleArgument'])
      add('txtDeleteSection', { type, callback: 'put_Action', value: cellActions.DeleteArgument });
    add('txtRemoveBrackets', { type, callback: 'put_Action', value: cellActions.RemoveBrackets });
  }
  // The element itself says which of these are possible, whatever its type. For a type in none of
  // the tables, such as Box, they are all the menu can hold.
  const actions = [
    [element.can_IncreaseArgumentSize(), 'increase_ArgumentSize', 'txtIncreaseArgument'],
    [element.can_DecreaseArgumentSize(), 'decrease_ArgumentSize', 'txtDecreaseArgument'],
    [element.can_InsertManualBreak(), 'insert_ManualBreak', 'txtInsertBreak'],
    [element.can_DeleteManualBreak(), 'delete_ManualBreak', 'txtDeleteBreak'],
  ] as const;
  // These go to an object of the common base and carry no value, as the method's name says
  // everything.
  for (const [isPossible, callback, text] of actions) if (isPossible) add(text, { type: types.Common, callback });
  return items;
}
