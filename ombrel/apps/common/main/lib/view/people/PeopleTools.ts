/*
 * Puts the tools for co-editing on the review tab and the choice of mode among the settings.
 * Nothing about the mode is kept here: the choices object handed to the constructor is asked for
 * the current state each time a menu opens or the settings are filled, and is told what was
 * picked. The ribbon menu and the settings radio boxes thus agree without knowing of each other.
 * addTo lays out the slots first and then has the ribbon add a button for each name.
 */
import type { Button, ButtonOptions } from '../../component/Button.ts';
import { RadioBox } from '../../component/fields/RadioBox.ts';
import { addIcons } from '../../component/icons/sprite.ts';
import { Menu } from '../../component/menus/Menu.ts';
import type { MenuItem } from '../../component/menus/MenuItem.ts';
import type { SettingGroup } from '../../controller/frameParts.ts';
import { element, html } from '../../core/markup.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { texts } from '../../util/Locale.ts';

const t = texts('Common.Views.People', {
  capMode: 'Editing together',
  tipMode: 'How changes go from one to the other',
  textFast: 'At once',
  tipFast: 'Everybody sees what anybody does as it happens',
  textStrict: 'When I save',
  tipStrict: 'My changes go to the others, and theirs come to me, when I save',
  textMarks: 'Marks on changes of others',
  textMarksAll: 'On all of them',
  textMarksLast: 'On the last ones',
  textMarksNone: 'None',
  capChat: 'Chat',
  tipChat: 'Write to those who have the document open',
  capVersions: 'Versions',
  tipVersions: 'See earlier versions of the document, and what was deleted since',
});

interface Choices {
  isFast(): boolean;
  marks(): string;
  /** Texts can show who has written what. */
  hasMarks: boolean;
  /**
   * True is for changes that go at once, false for those that wait until somebody saves.
   */
  chooseMode(isFast: boolean): void;
  chooseMarks(marks: string): void;
  /**
   * Left out where there is no chat, and then its button and slot are left out too; openVersions
   * works alike.
   */
  openChat?(): void;
  openVersions?(): void;
}

/** The ribbon, as far as a group of buttons needs it. */
interface Ribbon {
  getPanel(tab: string): HTMLElement | undefined;
  addButton(name: string, icon: string, hint: string, options: ButtonOptions): Button;
}

/**
 * The first of each pair is the value that goes to chooseMarks and is compared with marks(); the
 * second is the key of its caption. The values must differ from 'fast' and 'strict', since one
 * click handler tells both groups apart by value alone.
 */
const marks = [
  ['all', 'textMarksAll'],
  ['last', 'textMarksLast'],
  ['none', 'textMarksNone'],
] as const;

/** What people who work together find on the tab for reviews, and among the settings. */
export class PeopleTools {
  constructor(private readonly choices: Choices) {}

  addTo(ribbon: Ribbon): void {
    addIcons({
      'btn-coauth': {
        line: 'M2.5 16.5c0-2.8 2-4.5 4.5-4.5s4.5 1.7 4.5 4.5M7 9.5a2.5 2.5 0 1 0 0-5 2.5 2.5 0 0 0 0 5z',
        accent: 'M12 5.5h5.5M15 3l2.5 2.5L15 8M17.5 11.5H12M14.5 9 12 11.5l2.5 2.5',
      },
    });
    // Both are passed on as bare functions, so they can't count on `this` being the choices
    // object.
    const { openChat, openVersions } = this.choices;
    // These names must match the ones given to addButton below. With a chat but no versions the
    // list is coauthmode, chat.
    const names = ['coauthmode', ...(openChat ? ['chat'] : []), ...(openVersions ? ['history'] : [])];
    const slots = names.map((name) => html`<span class="btn-slot" data-slot="${name}"></span>`);
    ribbon
      .getPanel('review')
      ?.append(
        element(html`<div class="separator long"></div>`),
        element(html`<div class="group"><div class="elset">${slots}</div></div>`),
      );
    const look = { cls: 'btn-toolbar x-huge icon-top', lock: [] };
    ribbon.addButton('coauthmode', 'btn-coauth', t.tipMode, { ...look, caption: t.capMode, menu: this.modeMenu() });
    if (openChat)
      ribbon.addButton('chat', 'btn-menu-chat', t.tipChat, { ...look, caption: t.capChat }).on('click', openChat);
    if (openVersions)
      ribbon
        .addButton('history', 'btn-menu-review', t.tipVersions, { ...look, caption: t.capVersions })
        .on('click', openVersions);
  }

  private modeMenu(): Menu {
    const { choices } = this;
    const mode = { checkable: true, toggleGroup: 'coauthmode' };
    const mark = { checkable: true, toggleGroup: 'coauthmarks' };
    const menu = new Menu({
      items: [
        { ...mode, caption: t.textFast, value: 'fast', hint: t.tipFast },
        { ...mode, caption: t.textStrict, value: 'strict', hint: t.tipStrict },
        ...(choices.hasMarks
          ? [
              { caption: '--' },
              { caption: t.textMarks, disabled: true },
              ...marks.map(([value, caption]) => ({ ...mark, caption: t[caption], value })),
            ]
          : []),
      ],
    });
    // The checks are set anew at each opening, because the mode can also be changed in the
    // settings. With isFast() true and marks() 'last', current is ['fast', 'last']: those two
    // items get checked and the other three unchecked. The separator and the heading have no value
    // and are passed over.
    menu.on('show:before', () => {
      const current = [choices.isFast() ? 'fast' : 'strict', choices.marks()];
      for (const item of menu.items) if (item.value) item.setChecked(current.includes(String(item.value)), true);
    });
    // A click on an item without a value chooses nothing, but edit:complete is still sent.
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      if (value === 'fast' || value === 'strict') choices.chooseMode(value === 'fast');
      else if (value) choices.chooseMarks(String(value));
      NotificationCenter.trigger('edit:complete');
    });
    return menu;
  }

  readonly settings: SettingGroup = {
    id: 'coauth',
    order: 60,
    caption: () => t.capMode,
    // The mode is read when the boxes are filled, so exactly one of the two starts out checked.
    fill: (place, _api, onApplied) => {
      for (const [isFast, labelText] of [
        [true, t.tipFast],
        [false, t.tipStrict],
      ] as const) {
        const checked = this.choices.isFast() === isFast;
        const el = place.appendChild(document.createElement('div'));
        new RadioBox({ el, labelText, name: 'file-coauth', checked }).on('change', (_box: RadioBox, isOn: boolean) => {
          // The box that is switched off may report a change as well; only the one switched on
          // counts, or the old mode would be chosen again.
          if (!isOn) return;
          this.choices.chooseMode(isFast);
          onApplied();
        });
      }
    },
  };
}
