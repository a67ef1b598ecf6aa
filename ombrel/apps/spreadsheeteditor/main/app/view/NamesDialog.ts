/*
 * Lets the user see, filter, add, change and delete the defined names of a workbook. NamesDialog
 * draws its lines from the api afresh after each change it makes, and a button in a line knows its
 * name only by its place in the filtered list. Adding and changing go through showNameDialog, a
 * form that checks its input against the api and then hands an old and a new kwe_CDefName to
 * kwe_editDefinedName. Its onDone callback leads back to the list, which is then drawn again.
 */
import { kwe_CDefName } from '#pravik/cell/names/kwe_CDefName.ts';
import {
  c_oKweGetDefinedNamesList,
  c_oKweDefinedNameReason as Reason,
} from '#pravik/common/base/codes/definedNames.ts';
import { Window } from '../../../../common/main/lib/component/Window.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { FormDialog } from '../../../../common/main/lib/view/FormDialog.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.NamesDialog', {
  textTitle: 'Names',
  textNone: 'Nothing has a name yet. Formulas can use names instead of cells.',
  textNew: 'New name…',
  textEdit: 'Change',
  textDelete: 'Delete',
  textFilter: 'Search',
  textNewTitle: 'New name',
  textEditTitle: 'Change name',
  textName: 'Name',
  textRef: 'Stands for',
  textScope: 'Known in',
  textWorkbook: 'The whole workbook',
  errorWrong: 'A name begins with a letter, has no spaces, and is no cell such as A1',
  errorExisted: 'There is such a name already',
  errorReserved: 'Formulas use this name for something else',
  errorRef: 'Type cells, a value or a formula',
});

/**
 * Leads from the reason that the api gives to the key of a text. A reason that is not here falls
 * back to errorWrong in the check of the name.
 */
const reasons: Readonly<Record<number, keyof typeof t>> = {
  [Reason.WrongName]: 'errorWrong',
  [Reason.Existed]: 'errorExisted',
  [Reason.NameReserved]: 'errorReserved',
};

interface Values {
  readonly name: string;
  readonly ref: string;
  readonly scope: number;
}
/** Stands for the whole workbook in the list of sheets. */
const everywhere = -1;

/** Asks for a name and what it stands for: a new one, or another one in place of the old. */
export function showNameDialog(api: Api, old: kwe_CDefName | null, onDone?: () => void): void {
  if (!api.canEdit()) return;
  // The list of sheets needs a number for the whole workbook, while the api takes null for it: -1
  // becomes null, and 0 stays 0, the first sheet.
  const scopeOf = (value: number): number | null => (value === everywhere ? null : value);
  const sheets = Array.from({ length: api.kwe_getWorksheetsCount() }, (_, index) => index);
  // Looks through the names of all scopes, whatever their capitals, so "Total" counts as known
  // when there is a "total" on another sheet.
  const isKnown = (name: string): boolean =>
    api.kwe_getDefinedNames(c_oKweGetDefinedNamesList.All).some((one) => one.Name.toLowerCase() === name.toLowerCase());
  // The type is written out because the check below reads dialog inside its own initializer. That
  // works only as long as the check first runs after the constructor has returned.
  const dialog: FormDialog<Values> = new FormDialog<Values>(
    old ? t.textEditTitle : t.textNewTitle,
    {
      name: {
        label: t.textName,
        value: old?.Name ?? '',
        check(text) {
          const name = text.trim();
          // The scope is read at the time of the check, so the same name can pass for one sheet
          // and fail for another.
          const { scope } = dialog.values;
          // For a new name the left side is undefined and the result false, so isOld also proves
          // that old is not null.
          const isOld = old?.Name.toLowerCase() === name.toLowerCase();
          const { status, reason } = api.kwe_checkDefinedName(name, scopeOf(scope));
          // A name that keeps its scope would be found to exist already, namely as itself, so it
          // passes without regard to the answer of the api. With another scope it has to pass like
          // a new one.
          const isOwn = isOld && old.LocalSheetId === scopeOf(scope);
          // Formulas may wait for a name. Only where they know another one would a name of their sheet change what they mean.
          const isAwaited = reason === Reason.NameReserved && (scopeOf(scope) === null || !isKnown(name));
          // Gives true or the text of the error. The two exceptions come before status, as the api
          // turns down names that they let through.
          return isOwn || isAwaited || status || t[reasons[reason] ?? 'errorWrong'];
        },
      },
      scope: {
        label: t.textScope,
        value: old?.LocalSheetId ?? everywhere,
        options: [
          [everywhere, t.textWorkbook],
          ...sheets.map((index) => [index, api.kwe_getWorksheetName(index)] as const),
        ],
      },
      ref: {
        label: t.textRef,
        value: old?.Ref ?? api.kwe_getSelectedReference(),
        // A new name starts with the selected cells as its reference, and that text goes through
        // this check like a typed one.
        check: (text) => api.kwe_isNameFormula(text) || t.errorRef,
      },
    },
    ({ name, ref, scope }, isChanged) => {
      // An old name that was left as it is causes no edit and no onDone. A new one is saved even
      // if the user kept the proposed reference.
      if (old && !isChanged) return;
      // The name is trimmed here just as in its check, so what is saved is what was checked. With
      // null for old the api gets a name to add.
      api.kwe_editDefinedName(old, new kwe_CDefName(name.trim(), ref, scopeOf(scope)));
      onDone?.();
    },
  );
  dialog.show();
}

/** Lists the names of the workbook, to be added, changed and deleted. */
export class NamesDialog extends Window {
  constructor(private readonly api: Api) {
    super({
      title: t.textTitle,
      width: 460,
      buttons: ['close'],
      tpl: html`<div class="dialog-fields stacked"><input type="search" class="form-control" placeholder="${t.textFilter}" aria-label="${t.textFilter}"></div>
        <div class="sheet-rules scroller"></div>
        <div class="new-name"><button type="button" class="btn dlg-btn" data-action="new">${t.textNew}</button></div>`,
    });
    this.render();
    // One listener on the dialog serves all lines, because #list replaces their buttons with each
    // drawing and listeners on those would be lost.
    this.getChild()!.addEventListener('click', ({ target }) => this.#onPress(target as HTMLElement));
    this.getChild<HTMLInputElement>('input')!.addEventListener('input', () => this.#list());
    this.#list();
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
  }

  /**
   * Both #list and #onPress take their names from here, so a place in the drawn list and an index
   * on a press mean the same name as long as the search text and the names have not changed in
   * between. An empty search keeps all names, since every string includes the empty one.
   */
  #names(): kwe_CDefName[] {
    const wanted = this.getChild<HTMLInputElement>('input')!.value.trim().toLowerCase();
    return this.api
      .kwe_getDefinedNames(c_oKweGetDefinedNamesList.All)
      .filter(({ Name }) => Name.toLowerCase().includes(wanted));
  }

  #list(): void {
    const button = (action: string, place: number, sign: string, caption: string) =>
      html`<button type="button" data-action="${action}" data-place="${place}" title="${caption}" aria-label="${caption}">${sign}</button>`;
    const lines = this.#names().map(({ Name, Ref, LocalSheetId }, place) => {
      // The test is for null and not for a falsy value, because 0 is the first sheet and has to be
      // shown.
      const scope = LocalSheetId === null ? '' : ` (${this.api.kwe_getWorksheetName(LocalSheetId)})`;
      return html`<div>
        <span><b>${Name}</b>${scope}<br><small>${Ref}</small></span>
        ${button('edit', place, '✎', t.textEdit)}${button('delete', place, '✕', t.textDelete)}
      </div>`;
    });
    this.getChild('.sheet-rules')!.innerHTML = html`${lines.length ? lines : html`<p>${t.textNone}</p>`}`.text;
  }

  #onPress(target: HTMLElement): void {
    const { action, place } = target.dataset;
    // A press on the button that closes the dialog comes here, too.
    if (!action) return;
    // For the button of a new name there is no place: Number(undefined) is NaN, the lookup gives
    // undefined, and the branch for "new" doesn't read it.
    const name = this.#names()[Number(place)];
    if (action === 'new') showNameDialog(this.api, null, () => this.#list());
    else if (name && action === 'edit') showNameDialog(this.api, name, () => this.#list());
    else if (name && action === 'delete') {
      this.api.kwe_removeDefinedName(name);
      // After a deletion the places of the later names move up by one, so the buttons must be
      // drawn again before the next press.
      this.#list();
    }
  }
}
