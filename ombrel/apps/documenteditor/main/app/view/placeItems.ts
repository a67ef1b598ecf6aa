/*
 * Builds the menu entries for a list, field, frame, note or control at the cursor, and shows those
 * that fit. The entries are made once, hidden, and sorted into groups that share one condition;
 * update then switches whole groups on or off for the present place and refreshes the list levels.
 * An entry carries its command as its value. Only clicks in the level submenu are passed to
 * onCommand here, as that menu is made here, while the other entries are offered through items.
 */
import type { ListPlace } from '#pravik/word/document/commands/documentLists.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { strings } from '../../../../common/main/lib/util/strings.ts';

const t = texts('DE.Views.PlaceItems', {
  textRestart: 'Start at 1',
  textStartAt: 'Start at…',
  textContinue: 'Continue numbering',
  textSeparate: 'Separate list',
  textJoin: 'Join to previous list',
  textLevels: 'List level',
  textLevel: 'Level {0}',
  textUpdateField: 'Update field',
  textEditField: 'Edit field…',
  textFieldCodes: 'Show or hide field code',
  textFieldToText: 'Turn field into text',
  textFrame: 'Frame settings…',
  textToEndnote: 'Turn into endnote',
  textToFootnote: 'Turn into footnote',
  textRemoveControl: 'Remove control',
  textControlSettings: 'Control settings…',
});

/**
 * Levels count from 0 in commands and from 1 in captions: the submenu runs from list:level:0,
 * shown as level 1, to list:level:8, shown as level 9.
 */
const levelCount = 9;

/** What a menu offers for the list and the field at the cursor. Only what fits there is seen. */
export class PlaceItems {
  readonly items: MenuItem[];
  readonly #levels: MenuItem[];
  /**
   * The keys must be the same as those of shown in update. A cast there hides a missing key from
   * the type check, and setVisible would then get undefined.
   */
  readonly #of: Record<
    | 'list'
    | 'number'
    | 'separate'
    | 'continue'
    | 'join'
    | 'field'
    | 'frame'
    | 'control'
    | 'removable'
    | 'footnote'
    | 'endnote',
    readonly MenuItem[]
  >;

  constructor(onCommand: (item: MenuItem) => void) {
    const item = (caption: string, value?: string): MenuItem => new MenuItem({ caption, value, visible: false });
    const levels = new Menu({
      menuAlign: 'tl-tr',
      items: Array.from({ length: levelCount }, (_, level) => ({
        value: `list:level:${level}`,
        checkable: true,
        toggleGroup: 'list-level',
      })),
    });
    levels.on('item:click', (_menu: Menu, chosen: MenuItem) => onCommand(chosen));
    this.#levels = levels.items;
    // Bulleted lists reuse the commands of numbered ones under other captions: separating sends
    // list:restart, and joining sends list:continue. The '--' entries belong to groups, so they
    // come and go with them.
    this.#of = {
      number: [item(t.textRestart, 'list:restart'), item(t.textStartAt, 'list:start')],
      continue: [item(t.textContinue, 'list:continue')],
      separate: [item(t.textSeparate, 'list:restart')],
      join: [item(t.textJoin, 'list:continue')],
      list: [new MenuItem({ caption: t.textLevels, menu: levels, visible: false }), item('--')],
      field: [
        item(t.textUpdateField, 'field:update'),
        item(t.textEditField, 'field:edit'),
        item(t.textFieldCodes, 'field:codes'),
        item(t.textFieldToText, 'field:text'),
        item('--'),
      ],
      frame: [item(t.textFrame, 'frame')],
      footnote: [item(t.textToEndnote, 'note:endnote')],
      endnote: [item(t.textToFootnote, 'note:footnote')],
      control: [item(t.textControlSettings, 'control:settings')],
      removable: [item(t.textRemoveControl, 'control:remove')],
    };
    const { footnote, endnote } = this.#of;
    const { control, removable, field, frame, number, continue: goOn, separate, join, list } = this.#of;
    // This array, and not the order of the groups above, decides how the entries follow each
    // other.
    this.items = [
      ...footnote,
      ...endnote,
      ...control,
      ...removable,
      ...field,
      ...frame,
      ...number,
      ...goOn,
      ...separate,
      ...join,
      ...list,
    ];
  }

  /** Null for a cursor in no list. */
  update(
    list: ListPlace | null,
    isInField: boolean,
    isInFrame: boolean,
    control: { canRemove: boolean } | null = null,
    note: 'footnote' | 'endnote' | null = null,
  ): void {
    // A list place without a value counts as bulleted. Number and bullet exclude each other, so
    // two entries with the same command but different captions never show together.
    const isNumber = list !== null && list.value !== null;
    const isBullet = list !== null && !isNumber;
    const shown = {
      list: list !== null,
      number: isNumber,
      continue: isNumber && list.canContinue,
      separate: isBullet && list.canSeparate,
      join: isBullet && list.canContinue,
      field: isInField,
      frame: isInFrame,
      control: control !== null,
      removable: control?.canRemove === true,
      footnote: note === 'footnote',
      endnote: note === 'endnote',
    };
    for (const [name, items] of Object.entries(this.#of))
      for (const item of items) item.setVisible(shown[name as keyof typeof shown]);
    // Outside a list the submenu is hidden with its group, so its old captions and check marks can
    // stay until the next update with a list.
    if (!list) return;
    for (const [level, item] of this.#levels.entries()) {
      // A label of '1.' at index 0 gives 'Level 1: 1.' in the English texts, and a missing or
      // empty label just 'Level 1'.
      const [caption, label] = [strings.format(t.textLevel, level + 1), list.labels[level]];
      item.setCaption(label ? `${caption}: ${label}` : caption);
      item.setChecked(level === list.level, true);
    }
  }
}
