/*
 * Edits an existing style or makes a new one from the formatting of the selection; a name that the
 * editor doesn't know leads to a new one. The fields keep their choices in the dialog, and nothing
 * reaches the editor before OK, which runs #apply. The extra buttons of an existing style act at
 * once and close the dialog. Both ways go through #change, which first makes sure that the style
 * is still there.
 */
import { Button } from '../../../../../common/main/lib/component/Button.ts';
import { InputField } from '../../../../../common/main/lib/component/fields/InputField.ts';
import { html } from '../../../../../common/main/lib/core/markup.ts';
import { type Choice, FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import type { TextEditorApi } from '../../engine.ts';
import { sortStyles, styleCaption } from '../toolbar/styleNames.ts';
import { styleTexts as t } from './texts.ts';

const longestName = 100;

/** The name of a style, and its place among the others. Without a known name it makes one that looks as the selected text. */
export class StyleDialog extends FieldsDialog {
  readonly #api: TextEditorApi;
  readonly #known: string;
  readonly #name: InputField;
  #basedOn: string;
  #next: string;

  constructor(api: TextEditorApi, known = '') {
    const state = known ? api.kwe_getStyleState(known) : null;
    const source = api.kwe_GetStyleFromFormatting();
    const title = state ? t.textTitle : t.textNewTitle;
    super({
      isOfWhole: true,
      title,
      contentWidth: 340,
      pages: [
        {
          id: 'id-dlg-style',
          caption: title,
          content: html`${fieldRow(t.textName, 'style-name')}${fieldRow(t.textBasedOn, 'style-base')}
            ${fieldRow(t.textNext, 'style-next')}<div class="style-buttons reference-buttons"></div>`,
        },
      ],
      // The result is true only if OK was pressed and #apply refused the name.
      handler: (result) => result === 'ok' && !this.#apply(),
    });
    this.#api = api;
    // Empty for a style that wasn't found, so that #apply takes the way of a new one.
    this.#known = state ? known : '';
    // The style's own value comes first, then that of the selected text, then none.
    this.#basedOn = state?.basedOn ?? source?.get_BasedOn() ?? '';
    this.#next = state?.next ?? source?.get_Next() ?? '';
    this.#name = new InputField({
      el: this.place('style-name'),
      ariaLabel: t.textName,
      maxLength: longestName,
      allowBlank: false,
      disabled: state?.isBuiltIn ?? false,
      // The style's own name is allowed, as is one that no style has; otherwise the message is the
      // result. Spaces at the ends don't count, as in #apply.
      validation: (value: string) =>
        value.trim() === this.#known || api.kwe_getStyleState(value.trim()) === null || t.txtNameTaken,
    });
    // A built-in style shows its caption, which may differ from its real name. The field is
    // disabled then, and #apply uses #known instead of the shown text.
    this.#name.setValue(state?.isBuiltIn ? styleCaption(known) : known);
    const choicesOf = (names: readonly string[]): Choice<string>[] =>
      sortStyles(names.map((name) => ({ name }))).map(({ name }) => [name, styleCaption(name)]);
    const all = api.kwe_getParagraphStyles().map(({ name }) => name);
    // An existing style offers only the bases its state lists; a new one can be based on any
    // paragraph style.
    const bases = all.filter((name) => state?.bases.includes(name) ?? true);
    // Adds the current choice if the list lacks it, so the field can show it: A and B with C give
    // A, B, C, while with B they stay as they are.
    const withOwn = (names: readonly string[], own: string): string[] => [
      ...new Set([...names, ...(own ? [own] : [])]),
    ];
    this.choiceField(
      'style-base',
      t.textBasedOn,
      [['', t.textNothing], ...choicesOf(withOwn(bases, this.#basedOn))],
      this.#basedOn,
      (name: string) => {
        this.#basedOn = name;
      },
    );
    // The style itself isn't listed by name, because the empty entry already means "the same
    // style"; a next style equal to it is shown as that entry.
    this.choiceField(
      'style-next',
      t.textNext,
      [['', t.textSameStyle], ...choicesOf(withOwn(all, this.#next).filter((name) => name !== known))],
      this.#next === known ? '' : this.#next,
      (name: string) => {
        this.#next = name;
      },
    );
    // A new style has nothing to update, delete or restore.
    if (!state) return;
    this.#button(t.textUpdate, () => api.kwe_UpdateStyle(known));
    // Removing serves two buttons: it deletes a style of the person's own, and for a changed
    // built-in one it is offered as restoring.
    if (!state.isBuiltIn) this.#button(t.textDelete, () => api.kwe_RemoveStyle(known));
    else if (state.isChanged) this.#button(t.textRestore, () => api.kwe_RemoveStyle(known));
  }

  override show(x?: number, y?: number): this {
    super.show(x, y);
    // On a phone the keyboard would hide the rest.
    if (!this.#known && !matchMedia('(pointer: coarse)').matches) this.#name.focus();
    return this;
  }

  #button(caption: string, run: () => void): void {
    const button = new Button({
      parentEl: this.place('style-buttons'),
      cls: 'btn-text-default',
      caption,
      canFocused: true,
    });
    button.on('click', () => {
      this.#change(run);
      this.close();
    });
  }

  /** Somebody else may have removed the style meanwhile. */
  #change(run: () => void): void {
    if (this.#api.kwe_getStyleState(this.#known)) run();
    else this.#api.tellPlaceGone();
  }

  /** False for a name that can't be. */
  #apply(): boolean {
    const isFixed = this.#name.disabled;
    // Anything but true is a refusal, since a taken name gives a message.
    if (!isFixed && this.#name.checkValidate() !== true) return false;
    const name = isFixed ? this.#known : String(this.#name.getValue()).trim();
    if (this.#known) {
      this.#change(() => this.#api.kwe_ChangeStyle(this.#known, { name, basedOn: this.#basedOn, next: this.#next }));
      return true;
    }
    // Asked for again, so the new style takes the formatting selected at OK, not at opening.
    const source = this.#api.kwe_GetStyleFromFormatting();
    if (!source) return true;
    source.put_Name(name);
    source.put_BasedOn(this.#basedOn);
    source.put_Next(this.#next);
    this.#api.kwe_AddNewStyle(source);
    return true;
  }
}
