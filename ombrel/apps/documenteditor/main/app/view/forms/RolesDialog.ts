/*
 * Edits the roles of a form as rows of a name and a colour. The rows are a working copy: adding,
 * renaming and removing touch only them, and the engine gets the whole list at once on "ok".
 * Before that, a repeated name stops the writing and sends the focus to the later row.
 */
import { CDocumentColor } from '#pravik/common/formatting/CDocumentColor.ts';
import type { PlainRole } from '#pravik/word/forms/FormDocument.ts';
import { Button } from '../../../../../common/main/lib/component/Button.ts';
import { ButtonColored } from '../../../../../common/main/lib/component/ButtonColored.ts';
import { info } from '../../../../../common/main/lib/component/messageBoxes.ts';
import { element, html } from '../../../../../common/main/lib/core/markup.ts';
import { type PaletteColor, ThemeColor } from '../../../../../common/main/lib/util/ThemeColor.ts';
import { FieldsDialog } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import type { TextEditorApi } from '../../engine.ts';
import { formsTexts as t } from './texts.ts';

/**
 * Holds the role a row was made from, or null for a new one, along with the controls that are read
 * back at the end.
 */
interface Row {
  readonly role: PlainRole | null;
  readonly el: HTMLElement;
  readonly name: HTMLInputElement;
  readonly color: ButtonColored;
}

/** New roles take these colours in turn. */
const usualColors = ['FFF2CC', 'D9EAD3', 'D0E0F3', 'F4CCCC', 'E6D9F2', 'FCE5CD'];

/** Who fills in the fields of a document: their names, and the colours of their fields. */
export class RolesDialog extends FieldsDialog {
  readonly #rows: Row[] = [];

  constructor(api: TextEditorApi) {
    super({
      isOfWhole: true,
      title: t.textRoles,
      contentWidth: 340,
      pages: [
        {
          id: 'id-dlg-form-roles',
          caption: t.textRoles,
          content: html`<div class="form-roles"></div><div class="add-role"></div>`,
        },
      ],
      handler: (result) => {
        if (result !== 'ok') return false;
        const twice = this.#findTwice();
        if (twice) info({ msg: t.textRoleTwice, callback: () => twice.name.focus() });
        else api.kwe_setFormRoles(this.#roles);
        // True only when a name was repeated, in which case no roles were written.
        return twice !== undefined;
      },
    });
    const add = new Button({ cls: 'btn-text-default', caption: t.textAddRole, parentEl: this.place('add-role') });
    add.on('click', () => this.#addRow(null).name.focus());
    const roles = api.kwe_getFormRoles();
    for (const role of roles) this.#addRow(role);
    // A document without roles starts with one empty row; left nameless, it adds no role.
    if (roles.length === 0) this.#addRow(null);
  }

  #addRow(role: PlainRole | null): Row {
    const el = element(
      html`<div class="form-role"><span class="role-color-slot"></span><input type="text" class="form-control" aria-label="${t.textRole}" value="${role?.Name ?? ''}" spellcheck="false"><span class="remove-role"></span></div>`,
    );
    const color = new ButtonColored({
      parentEl: el.querySelector<HTMLElement>('.role-color-slot')!,
      cls: 'btn-toolbar btn-color',
      colorLine: 'box',
      menu: true,
      canFocused: true,
      ariaLabel: t.textRoleColor,
    });
    // The row is not yet in the list, so its length is the index of the new row. The third row
    // takes D0E0F3, and the seventh starts over with FFF2CC, as 6 % 6 is 0.
    color.setColor(role?.Color?.ToHexColor() ?? usualColors[this.#rows.length % usualColors.length]!);
    const row: Row = { role, el, name: el.querySelector('input')!, color };
    const remove = new Button({
      parentEl: el.querySelector<HTMLElement>('.remove-role')!,
      cls: 'btn-toolbar',
      iconCls: 'toolbar__icon btn-delete',
      hint: t.textRemoveRole,
    });
    remove.on('click', () => {
      // The position is looked up at the click, since earlier removals may have shifted it.
      this.#rows.splice(this.#rows.indexOf(row), 1);
      el.remove();
    });
    this.#rows.push(row);
    this.place('form-roles').append(el);
    return row;
  }

  /** A role with the name of one above it. */
  #findTwice(): Row | undefined {
    const names = this.#rows.map(({ name }) => name.value.trim());
    // Empty names are skipped. For "A", "", "A " the trimmed third name is first found at 0, below
    // its own index 2, so the third row is returned. Case counts: "a" and "A" differ.
    return this.#rows.find((_row, index) => names[index] && names.indexOf(names[index]) < index);
  }

  /** Without a name there is no role, and each has its own. */
  get #roles(): PlainRole[] {
    return this.#rows.flatMap(({ role, name, color }) => {
      const Name = name.value.trim();
      const { r, g, b } = ThemeColor.getRgbColor(color.color as PaletteColor);
      // Spreading the old role first keeps its other properties, while name and colour are
      // overwritten. An empty array makes flatMap leave the row out.
      return Name ? { ...role, Name, Color: new CDocumentColor(r, g, b) } : [];
    });
  }
}
