/*
 * Hangs a calendar on the field's button, inside a menu with a single item. That item is an empty
 * element with an id of this field's own, and the calendar is built in it when the menu is first
 * shown. A picked date is kept in dateValue and passed on to listeners.
 */
import { html } from '../../core/markup.ts';
import { getId } from '../BaseView.ts';
import type { ButtonOptions } from '../Button.ts';
import { Menu } from '../menus/Menu.ts';
import { Calendar } from './Calendar.ts';
import { InputFieldBtn, type InputFieldBtnOptions } from './InputFieldBtn.ts';

/** A date that can be typed, or picked in a calendar: "date:click" (field, date). */
export class InputFieldBtnCalendar extends InputFieldBtn {
  dateValue: Date | undefined;
  cmpCalendar: Calendar | undefined;
  readonly #calendarId = `id-${getId()}input-field-datetime`;

  constructor(options: InputFieldBtnOptions = {}) {
    super(options);
    // The field #calendarId is set after super() returns, so rendering, whose menu needs it, waits
    // until here.
    if (new.target === InputFieldBtnCalendar) this.renderIntoOptions();
  }

  protected override buttonOptions(): ButtonOptions {
    const menu = new Menu({
      menuAlign: 'tr-br',
      style: 'border: 0; padding: 0;',
      items: [{ template: () => html`<div id="${this.#calendarId}"></div>`, stopPropagation: true }],
    });
    menu.on('show:after', () => this.showCalendar(menu));
    return { iconCls: 'btn-calendar', cls: 'btn-toolbar no-caret', menu };
  }

  override render(parentEl?: HTMLElement | string): this {
    if (this.rendered) return super.render(parentEl);
    super.render(parentEl);
    // Typed text makes the picked date stale.
    this._input.addEventListener('input', () => (this.dateValue = undefined));
    return this;
  }

  private showCalendar(menu: Menu): void {
    if (!this.cmpCalendar) {
      // The calendar finds its element by a selector, so it is made after the menu has shown that
      // element.
      this.cmpCalendar = new Calendar({ el: `#${this.#calendarId}`, enableKeyEvents: true, firstday: 1 });
      this.cmpCalendar.on('date:click', (_calendar: Calendar, date: Date) => {
        this.dateValue = date;
        this.trigger('date:click', this, date);
        menu.hide();
      });
      if (this.dateValue) this.cmpCalendar.setDate(this.dateValue);
      // The new calendar has changed the size of the menu.
      menu.alignPosition();
    }
    this.cmpCalendar.focus();
  }
}
