/*
 * Asks for what is needed to protect a sheet or workbook, end that protection, or open the
 * selected cells to certain people or to those with a password. Both toggles read the present
 * state first: a protected target goes to unprotect, which asks for a password only if the api
 * reports one, and an unprotected target gets a form. The forms check their own texts and hand the
 * values to the api in their last callback. Dialogs that set a password share the two fields of
 * typedIn.
 */
import type { Permission } from '#pravik/cell/protection/CSheetProtection.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { askPassword } from '../../../../common/main/lib/view/askPassword.ts';
import { FormDialog } from '../../../../common/main/lib/view/FormDialog.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.ProtectionDialogs', {
  textSheet: 'Protect sheet',
  textWorkbook: 'Protect workbook',
  textCells: 'Cells that may be changed',
  textPeople: 'Cells for certain people',
  textWho: 'Who may change them (names with commas between them)',
  textSeen: 'Others see what is in the cells',
  textUnlock: 'Type the password',
  textPassword: 'Password (nobody can recover it)',
  textRepeat: 'The password again',
  textTyped: 'Password',
  textName: 'Name',
  errorRepeat: 'The passwords differ',
  errorName: 'Type a name',
  errorPassword: 'The password is wrong.',
  formatCells: 'People may format cells',
  formatColumns: 'Format columns',
  formatRows: 'Format rows',
  insertColumns: 'Insert columns',
  insertRows: 'Insert rows',
  insertHyperlinks: 'Insert links',
  deleteColumns: 'Delete columns',
  deleteRows: 'Delete rows',
  sort: 'Sort',
  autoFilter: 'Filter',
  pivotTables: 'Change pivot tables',
  objects: 'Change drawings',
});

/**
 * The order here is the order of the ticks in the dialog and of the names sent to the api. Each
 * name is also used as a key of the texts above, so a new permission needs a text of the same
 * name.
 */
const permissions: readonly Permission[] = [
  ...(['formatCells', 'formatColumns', 'formatRows', 'insertColumns', 'insertRows', 'insertHyperlinks'] as const),
  ...(['deleteColumns', 'deleteRows', 'sort', 'autoFilter', 'pivotTables', 'objects'] as const),
];

interface NewPassword {
  readonly password: string;
  readonly repeated: string;
}

/**
 * Takes an object that has the values, not the values themselves, because the fields are built
 * before their dialog exists. The second field can then compare with what the first holds at the
 * moment of the check.
 */
const typedIn = (dialog: { readonly values: NewPassword }) => ({
  password: { label: t.textPassword, value: '', isSecret: true },
  repeated: {
    label: t.textRepeat,
    value: '',
    isSecret: true,
    check: (text: string): true | string => text === dialog.values.password || t.errorRepeat,
  },
});

/** Asks for the password of something protected. */
export const askForPassword = (open: (password: string) => Promise<boolean>): void =>
  askPassword({ title: t.textUnlock, label: t.textTyped, wrong: t.errorPassword }, open);

/**
 * The flag picks the target for both api calls, so the question about a password and the attempt
 * to unprotect concern the same thing.
 */
function unprotect(api: Api, isWorkbook: boolean): void {
  const open = (password: string): Promise<boolean> => api.kwe_unprotect(isWorkbook, password);
  // Without a password nothing is asked: the call is made at once and its boolean result is not
  // looked at.
  if (api.kwe_hasProtectionPassword(isWorkbook)) askForPassword(open);
  else void open('');
}

/** Protects the sheet, or ends its protection. */
export function toggleSheetProtection(api: Api): void {
  if (!api.canEdit()) return;
  if (api.kwe_isSheetProtected()) {
    unprotect(api, false);
    return;
  }
  const allowed = api.kwe_getPermissions();
  type Values = NewPassword & Record<Permission, boolean>;
  // Ticks start from the permissions now in force. Object.fromEntries loses the exact key names,
  // hence the cast where they are spread into the form. On submit only ticked names are passed on:
  // with just sort and autoFilter ticked, the list is sort, autoFilter.
  const ticks = Object.fromEntries(permissions.map((name) => [name, { label: t[name], value: allowed[name] }]));
  const dialog: FormDialog<Values> = new FormDialog<Values>(
    t.textSheet,
    {
      ...typedIn({
        // This has to be a getter: the dialog constant has no value yet while its own arguments
        // are evaluated, so reading its values directly here would throw.
        get values() {
          return dialog.values;
        },
      }),
      ...(ticks as Record<Permission, { label: string; value: boolean }>),
    },
    (values) =>
      void api.kwe_protectSheet(
        values.password,
        permissions.filter((name) => values[name]),
      ),
  );
  dialog.show();
}

/** The same for the list of sheets. */
export function toggleWorkbookProtection(api: Api): void {
  if (!api.canEdit()) return;
  if (api.kwe_isWorkbookProtected()) {
    unprotect(api, true);
    return;
  }
  const dialog: FormDialog<NewPassword> = new FormDialog<NewPassword>(
    t.textWorkbook,
    typedIn({
      get values() {
        return dialog.values;
      },
    }),
    ({ password }) => void api.kwe_protectWorkbook(password),
  );
  dialog.show();
}

interface CertainPeople {
  readonly name: string;
  readonly people: string;
  readonly isSeen: boolean;
}

/** Asks who alone may change the selected cells. */
export function showCertainPeopleDialog(api: Api): void {
  if (!api.canEdit()) return;
  // Splits at commas, trims, and drops empty parts: "a, b,, c " gives a, b and c. A name typed
  // twice stays in the list twice.
  const namesIn = (text: string): string[] =>
    text
      .split(',')
      .map((name) => name.trim())
      .filter(Boolean);
  new FormDialog<CertainPeople>(
    t.textPeople,
    {
      name: { label: t.textName, value: '', check: (text) => text.trim() !== '' || t.errorName },
      people: {
        label: t.textWho,
        value: api.kwe_getUserName(),
        // Uses the same split as the submit below, so a text of only commas and spaces is refused
        // here and cannot become an empty list of people.
        check: (text) => namesIn(text).length > 0 || t.errorName,
      },
      isSeen: { label: t.textSeen, value: true },
    },
    ({ name, people, isSeen }) => api.kwe_addUserProtectedRange({ name: name.trim(), people: namesIn(people), isSeen }),
  ).show();
}

/** Asks who may change the selected cells of a protected sheet: all, or those who know a password. */
export function showOpenCellsDialog(api: Api): void {
  if (!api.canEdit()) return;
  const dialog: FormDialog<NewPassword & { name: string }> = new FormDialog<NewPassword & { name: string }>(
    t.textCells,
    {
      name: { label: t.textName, value: '', check: (text) => text.trim() !== '' || t.errorName },
      ...typedIn({
        get values() {
          return dialog.values;
        },
      }),
    },
    ({ name, password }) => void api.kwe_openSelectedCells(name.trim(), password),
  );
  dialog.show();
}
