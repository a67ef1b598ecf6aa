/*
 * Describes, as plain data, what a person can change of an equation element. Two tables keyed by
 * element type hold the choices between values and the on-off switches; equationItems reads the
 * element's present state through them and adds the actions that the element says are possible.
 * Each item carries a type, a method name and perhaps a value, and equationMenus gives the class
 * on which that method is to be called.
 */
import { CMathMenuBase } from '#pravik/word/math/menu/CMathMenuBase.ts';
import * as menus from '#pravik/word/math/menu/elementMenus.ts';
import {
  c_oKweMathInterfaceBarPos as barPlaces,
  c_oKweMathInterfaceFraction as fractions,
  c_oKweMathInterfaceGroupCharPos as groupPlaces,
  c_oKweMathInterfaceLimitPos as limitPlaces,
  c_oKweMathInterfaceNaryLimitLocation as limits,
  c_oKweMathInterfaceScript as scripts,
  c_oKweMathInterfaceType as types,
} from '#pravik/word/math/menu/mathInterface.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';

const t = texts('DE.Views.EquationMenu', {
  txtFractionStacked: 'Stacked fraction',
  txtFractionSkewed: 'Skewed fraction',
  txtFractionLinear: 'Linear fraction',
  txtFractionNoBar: 'Fraction without a bar',
  txtScriptsAfter: 'Scripts behind the text',
  txtScriptsBefore: 'Scripts before the text',
  txtDegree: 'Degree',
  txtLimitsOver: 'Limits above and below',
  txtLimitsBeside: 'Limits at the side',
  txtUpperLimit: 'Upper limit',
  txtLowerLimit: 'Lower limit',
  txtOpeningBracket: 'Opening bracket',
  txtClosingBracket: 'Closing bracket',
  txtStretchBrackets: 'Stretch brackets',
  txtOver: 'Above the text',
  txtUnder: 'Below the text',
  txtTopBorder: 'Top border',
  txtBottomBorder: 'Bottom border',
  txtLeftBorder: 'Left border',
  txtRightBorder: 'Right border',
  txtPlaceholders: 'Placeholders',
  txtIncreaseArgument: 'Larger argument',
  txtDecreaseArgument: 'Smaller argument',
  txtInsertBreak: 'Insert a line break',
  txtDeleteBreak: 'Remove the line break',
});
type TextName = keyof typeof t;

/** What an item of the menu asks of the engine: a method of the object for this type, with its value. */
export interface EquationProps {
  /**
   * Key into equationMenus. It is the element's own type for a choice or switch, and types.Common
   * for an action.
   */
  type: number;
  /**
   * Name of a method, looked up as a string when the item is clicked, so the compiler doesn't
   * notice a misspelt one.
   */
  callback: string;
  value?: unknown;
}

export interface EquationItem {
  caption: string;
  equationProps: EquationProps;
  checkable: boolean;
  checked: boolean;
}

/** A field of an element, and what it can be. */
type Choice = readonly [field: string, ...values: (readonly [value: number, text: TextName])[]];
/** What shows or not; the names of most fields say that it hides. */
type Switch = readonly [field: string, text: TextName];

/**
 * The engine numbers the places of bars, limits and group characters in separate enumerations, so
 * each caller passes its own, while the field's texts stay the same.
 */
const overAndUnder = (field: string, { Top, Bottom }: { Top: number; Bottom: number }): Choice => [
  field,
  [Top, 'txtOver'],
  [Bottom, 'txtUnder'],
];

/**
 * The first entry is used twice: as the property read from the element and, after "put_", as the
 * name of the method that sets it. Both must exist under that name in the engine's class for the
 * type.
 */
const choices: Readonly<Record<number, Choice | undefined>> = {
  [types.Fraction]: [
    'FractionType',
    [fractions.Bar, 'txtFractionStacked'],
    [fractions.Skewed, 'txtFractionSkewed'],
    [fractions.Linear, 'txtFractionLinear'],
    [fractions.NoBar, 'txtFractionNoBar'],
  ],
  [types.Script]: ['ScriptType', [scripts.SubSup, 'txtScriptsAfter'], [scripts.PreSubSup, 'txtScriptsBefore']],
  [types.LargeOperator]: ['LimLoc', [limits.UndOvr, 'txtLimitsOver'], [limits.SubSup, 'txtLimitsBeside']],
  [types.Bar]: overAndUnder('Pos', barPlaces),
  [types.Limit]: overAndUnder('Pos', limitPlaces),
  [types.GroupChar]: overAndUnder('Pos', groupPlaces),
};

/**
 * A type may stand here and among the choices as well. A large operator has two places for its
 * limits and two switches, so it can give four items before the actions.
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
  ],
  [types.BorderBox]: [
    ['HideTop', 'txtTopBorder'],
    ['HideBottom', 'txtBottomBorder'],
    ['HideLeft', 'txtLeftBorder'],
    ['HideRight', 'txtRightBorder'],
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
export function equationItems(element: CMathMenuBase): EquationItem[] {
  const type = element.get_Type();
  // The fields are looked up by names from the tables, which the class's own type doesn't allow,
  // hence the view of it as a plain record.
  const now = element as unknown as Readonly<Record<string, unknown>>;
  const items: EquationItem[] = [];
  // A type without choices gets an empty field name and no values, so the test below fails and the
  // loop is skipped.
  const [field, ...values] = choices[type] ?? [''];
  // Only an explicit false fixes the place. An element that lacks these properties gives undefined
  // and stays changeable.
  const isFixed = now['bCanChangeLimLoc'] === false || now['bCanChangePos'] === false;
  // An element of another sort than all of these, such as a single script, has no choice.
  if (!isFixed && values.some(([value]) => value === now[field]))
    for (const [value, text] of values) {
      // For a skewed fraction this gives four items that call put_FractionType, each with its own
      // value, and only the skewed one is checked.
      const equationProps = { type, callback: `put_${field}`, value };
      items.push({ caption: t[text], equationProps, checkable: true, checked: value === now[field] });
    }
  for (const [name, text] of switches[type] ?? []) {
    // The value is the opposite of the present one, worked out when the menu is built. The items
    // have to be built anew after a change, or a second click would send the same value again.
    const equationProps = { type, callback: `put_${name}`, value: !now[name] };
    // The check mark tells what is seen, so it is turned round for names that begin with "Hide".
    // With HideTop false the mark is false !== true, thus set, and a click sends true; with Grow
    // true it is true !== false, also set, and a click sends false.
    items.push({
      caption: t[text],
      equationProps,
      checkable: true,
      checked: Boolean(now[name]) !== name.startsWith('Hide'),
    });
  }
  // The element itself decides which actions it offers at this moment. The words "as const" keep
  // the texts as literal keys, so that they can index the table of texts.
  const actions = [
    [element.can_IncreaseArgumentSize(), 'increase_ArgumentSize', 'txtIncreaseArgument'],
    [element.can_DecreaseArgumentSize(), 'decrease_ArgumentSize', 'txtDecreaseArgument'],
    [element.can_InsertManualBreak(), 'insert_ManualBreak', 'txtInsertBreak'],
    [element.can_DeleteManualBreak(), 'delete_ManualBreak', 'txtDeleteBreak'],
  ] as const;
  // Actions belong to no single type, so they go to the common base class, and they carry no value
  // and no check mark.
  for (const [isPossible, callback, text] of actions)
    if (isPossible)
      items.push({
        caption: t[text],
        equationProps: { type: types.Common, callback },
        checkable: false,
        checked: false,
      });
  return items;
}
