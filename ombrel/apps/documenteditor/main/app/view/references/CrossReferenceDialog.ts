/*
 * Inserts a reference to a heading, numbered paragraph, bookmark, note or caption. The chosen kind
 * drives the rest: #choose refills both the forms that a reference can take and the list of
 * targets. The fields write their values into private members, and #insert hands these to the
 * editor together with the selected target when the dialog is confirmed. Without a target the
 * first footer button is disabled.
 */
import { c_oKweDocumentRefenceToType as To } from '#pravik/word/fields/instructions/referenceInstructions.ts';
import type { ReferenceKind, ReferenceTarget } from '#pravik/word/references/documentReferences.ts';
import type { ComboBox } from '../../../../../common/main/lib/component/fields/ComboBox.ts';
import { ListView } from '../../../../../common/main/lib/component/lists/ListView.ts';
import { DataViewStore } from '../../../../../common/main/lib/component/stores.ts';
import { html } from '../../../../../common/main/lib/core/markup.ts';
import { type Choice, FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import type { TextEditorApi } from '../../engine.ts';
import { referencesTexts as t } from './texts.ts';

/**
 * A choice pairs a code with its caption. The first one in the list of a kind is preselected by
 * #choose, so the order in these lists matters and none may be empty.
 */
const text: Choice<number> = [To.Text, t.textShowText];
const page: Choice<number> = [To.PageNum, t.textShowPage];
const above: Choice<number> = [To.AboveBelow, t.textShowAbove];
const number: readonly Choice<number>[] = [
  [To.ParaNum, t.textShowNumber],
  [To.ParaNumNoContext, t.textShowOwnNumber],
  [To.ParaNumFullContex, t.textShowFullNumber],
];
const note: readonly Choice<number>[] = [
  [To.NoteNumber, t.textShowNumber],
  page,
  above,
  [To.NoteNumberFormatted, t.textShowFormatted],
];
/**
 * Uses the same code as text above under another caption, because for a caption it is offered
 * beside its two parts.
 */
const caption: readonly Choice<number>[] = [
  [To.Text, t.textShowCaption],
  [To.OnlyLabelAndNumber, t.textShowLabel],
  [To.OnlyCaptionText, t.textShowCaptionText],
  page,
  above,
];

/** What a reference to each kind of target can say. */
const shown: Readonly<Record<ReferenceKind, readonly Choice<number>[]>> = {
  heading: [text, page, ...number, above],
  numbered: [...number, text, page, above],
  bookmark: [text, page, ...number, above],
  footnote: note,
  endnote: note,
  caption,
};
/**
 * Keeps the labels of captions apart from the fixed kinds in one field: a label named 'heading'
 * becomes 'caption:heading' and can't be taken for the kind.
 */
const captionPrefix = 'caption:';

/** Asks what to refer to, and what the reference says of it. */
export class CrossReferenceDialog extends FieldsDialog {
  readonly #api: TextEditorApi;
  /**
   * These members mirror the fields of the form, so their first values must match those that the
   * constructor gives to the fields.
   */
  #kind: ReferenceKind = 'heading';
  #label: string | undefined = undefined;
  #shown: number = To.Text;
  #isLink = true;
  #isAboveBelow = false;
  readonly #list: ListView;
  readonly #choice: ComboBox;

  constructor(api: TextEditorApi) {
    super({
      title: t.capCrossReference,
      contentWidth: 340,
      pages: [
        {
          id: 'id-dlg-reference',
          caption: t.capCrossReference,
          content: html`${fieldRow(t.textReferTo, 'reference-kind')}${fieldRow(t.textShow, 'reference-shown')}
            <div class="setting"><span>${t.textTargets}</span><div class="reference-targets"></div></div>
            <div class="reference-link"></div><div class="reference-above"></div>`,
        },
      ],
      // Handed over before super has returned, when this can't be used yet. That works because the
      // arrow function reads this only when it is called.
      handler: (result) => {
        if (result === 'ok') this.#insert();
      },
    });
    this.#api = api;
    const kinds: Choice<string>[] = [
      ['heading', t.textHeading],
      ['numbered', t.textNumbered],
      ['bookmark', t.capBookmark],
      ['footnote', t.capFootnote],
      ['endnote', t.mniAddEndnote],
      ...api.kwe_getCaptionLabels().map((label): Choice<string> => [captionPrefix + label, label]),
    ];
    this.choiceField('reference-kind', t.textReferTo, kinds, 'heading', (kind) => this.#choose(kind));
    // Starts without entries; the call of #choose at the end of the constructor fills it.
    this.#choice = this.choiceField('reference-shown', t.textShow, [], null, (value: number) => {
      this.#shown = value;
    });
    this.#list = new ListView({
      el: this.place('reference-targets'),
      ariaLabel: t.textTargets,
      emptyText: t.textNoTargets,
      store: new DataViewStore(),
      itemTemplate: ({ text: caption }) => html`<span>${caption}</span>`,
    });
    this.#list.on('item:select', () => this.#update());
    this.checkField('reference-link', t.strAsLink, true, (isOn) => {
      this.#isLink = isOn;
    });
    this.checkField('reference-above', t.strAboveBelow, false, (isOn) => {
      this.#isAboveBelow = isOn;
    });
    // Must come last, as it fills both the field for the form and the list of targets.
    this.#choose('heading');
  }

  #choose(kind: string): void {
    // 'caption:Figure' gives the kind 'caption' with the label 'Figure', while 'footnote' stays
    // the kind and leaves the label undefined.
    const isCaption = kind.startsWith(captionPrefix);
    this.#kind = isCaption ? 'caption' : (kind as ReferenceKind);
    this.#label = isCaption ? kind.slice(captionPrefix.length) : undefined;
    const choices = shown[this.#kind];
    this.#choice.setData(choices.map(([value, displayValue]) => ({ value, displayValue })));
    // The old form is given up with the old kind, as the new one may not offer it: a note number
    // has no place among the forms of a heading.
    this.#shown = choices[0]![0];
    this.#choice.setValue(this.#shown);
    const targets = this.#api.kwe_getReferenceTargets(this.#kind, this.#label);
    // The row carries its target object along, so #insert can hand back the very one that the
    // editor listed, even if two targets have the same text.
    this.#list.store.reset(targets.map((target) => ({ text: target.text, target })));
    this.#update();
  }

  get #target(): ReferenceTarget | undefined {
    return this.#list.getSelectedRec()?.get('target') as ReferenceTarget | undefined;
  }

  #update(): void {
    // Runs after a selection and after the list is refilled, so the button follows both.
    this.getFooterButtons()[0]!.setDisabled(!this.#target);
  }

  #insert(): void {
    const target = this.#target;
    if (target)
      this.#api.kwe_AddReference(this.#kind, target, this.#shown, this.#isLink, this.#isAboveBelow, this.#label);
  }
}
