/*
 * Lists the rules that format cells of a sheet and lets the user change their cells, order and
 * stopping, or delete them. The controls of a line carry an action and the place of their rule;
 * the handlers read the rules from the api again, find the rule at that place and name it to the
 * api by its priority. After a change the whole list is drawn anew, because places and priorities
 * may then differ. Editing the rule itself is left to showRuleDialog.
 */
import { ECfType } from '#pravik/common/base/codes/binary/spreadsheetRules.ts';
import { Window } from '../../../../common/main/lib/component/Window.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import type { Api } from '../engine.ts';
import { canChoose, showRuleDialog } from './ruleDialog.ts';

const t = texts('SSE.Views.RulesDialog', {
  textTitle: 'Rules of the sheet',
  textNone: 'The sheet has no rules that format cells.',
  textUp: 'Up',
  textDown: 'Down',
  textEdit: 'Change',
  textDelete: 'Delete',
  textCells: 'The cells that it formats',
  textStopShort: 'Stop',
  textStop: 'Ignore the rules below where it holds',
  aboveAverage: 'By the average',
  beginsWith: 'Begins with',
  cellIs: 'By value',
  colorScale: 'Scale of colors',
  containsBlanks: 'Empty',
  containsErrors: 'Errors',
  containsText: 'Contains',
  dataBar: 'Bars',
  duplicateValues: 'There twice',
  expression: 'Formula',
  notContainsBlanks: 'Not empty',
  notContainsErrors: 'No errors',
  notContainsText: 'Does not contain',
  timePeriod: 'By date',
  top10: 'Highest or lowest',
  uniqueValues: 'There once',
  endsWith: 'Ends with',
  iconSet: 'Icons',
});

/**
 * Turns ECfType around, from name and number to number and name. The texts above use the same
 * names as keys, so the type of a rule leads through here to its caption.
 */
const names = Object.fromEntries(Object.entries(ECfType).map(([name, type]) => [type, name])) as Readonly<
  Record<number, keyof typeof ECfType>
>;

/** Lists the rules of a sheet, the strongest first, to be changed, ordered and deleted. */
export class RulesDialog extends Window {
  constructor(private readonly api: Api) {
    super({ title: t.textTitle, width: 460, buttons: ['close'], tpl: html`<div class="sheet-rules scroller"></div>` });
    this.render();
    // Both listeners sit on the list and not on its lines, as #list replaces the lines but keeps
    // this element.
    const list = this.getChild('.sheet-rules')!;
    list.addEventListener('click', ({ target }) => this.#onPress(target as HTMLElement));
    // A text field reports a change when the user leaves it or presses Enter, so the cells are not
    // set with each letter.
    list.addEventListener('change', ({ target }) => {
      const { dataset, value } = target as HTMLInputElement;
      // The checkbox for stopping sends this event too, but its action is "stop", so the result is
      // false and #onPress handles it alone.
      const rule = dataset['action'] === 'cells' && this.api.kwe_getRules()[Number(dataset['place'])];
      if (!rule) return;
      this.api.kwe_setRuleCells(rule.priority, value);
      // Shows the cells as the api now has them, which need not be the text that was typed.
      this.#list();
    });
    this.#list();
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
  }

  #list(): void {
    const rules = this.api.kwe_getRules();
    const button = (action: string, place: number, sign: string, caption: string) =>
      html`<button type="button" data-action="${action}" data-place="${place}" title="${caption}" aria-label="${caption}">${sign}</button>`;
    const lines = rules.map(
      ({ type, cells, values, isStopping, request }, place) => html`<div>
        <span><b>${type === null ? '' : t[names[type]!]}</b> ${(request?.kind === 'compare' ? request.values : values).join(', ')}<br><input type="text" data-action="cells" data-place="${place}" value="${cells}" aria-label="${t.textCells}" title="${t.textCells}"></span>
        <label title="${t.textStop}"><input type="checkbox" data-action="stop" data-place="${place}"${isStopping && html` checked`} aria-label="${t.textStop}"> ${t.textStopShort}</label>
        ${canChoose(request) && button('edit', place, '✎', t.textEdit)}${button('up', place, '▲', t.textUp)}${button('down', place, '▼', t.textDown)}${button('delete', place, '✕', t.textDelete)}
      </div>`,
    );
    this.getChild('.sheet-rules')!.innerHTML = html`${lines.length ? lines : html`<p>${t.textNone}</p>`}`.text;
  }

  #onPress(target: HTMLElement): void {
    const { action, place } = target.dataset;
    // A click into the field with the cells must end here. Further down it would reach the last
    // branch and swap the rule with the one below it.
    if (!action || action === 'cells') return;
    const rules = this.api.kwe_getRules();
    const index = Number(place);
    const rule = rules[index];
    // The neighbor to swap with: for place 2, "up" takes rules[1] and "down" rules[3]. At either
    // end of the list there is none, so other is undefined and the order stays.
    const other = rules[action === 'up' ? index - 1 : index + 1];
    if (!rule) return;
    // This branch returns before the drawing at the end, because the dialog is still open then;
    // its callback draws the list when the rule is changed.
    if (action === 'edit') {
      showRuleDialog(this.api, rule, () => this.#list());
      return;
    }
    // A checkbox has its new state already when its click arrives, so checked is what the user
    // wants. Moving a rule means that two neighbors exchange their priorities.
    if (action === 'delete') this.api.kwe_removeRule(rule.priority);
    else if (action === 'stop') this.api.kwe_setRuleStop(rule.priority, (target as HTMLInputElement).checked);
    else if (other) this.api.kwe_swapRules(rule.priority, other.priority);
    this.#list();
  }
}
