/*
 * Lets somebody choose where a link leads, either to a typed address or to a place within the
 * file, and edit its text and tip. The settings passed in are only read: OK builds a new
 * CHyperlinkProperty and gives it to the callback after the dialog has closed. Both kinds of
 * target take the same path: a new target may be copied into the text field, and then it is
 * decided whether OK can be pressed. The tree of places is filled when that kind is first shown.
 */
import { CHyperlinkProperty } from '#pravik/common/interaction/CHyperlinkProperty.ts';
import type { LinkPlace } from '#pravik/word/document/commands/documentLinkPlaces.ts';
import type { Button } from '../../../../common/main/lib/component/Button.ts';
import { choiceButtons } from '../../../../common/main/lib/component/buttonSets.ts';
import { InputField } from '../../../../common/main/lib/component/fields/InputField.ts';
import { InputFieldBtn } from '../../../../common/main/lib/component/fields/InputFieldBtn.ts';
import { TreeView } from '../../../../common/main/lib/component/lists/TreeView.ts';
import type { ItemRecord } from '../../../../common/main/lib/component/stores.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';
import { completeAddress } from '../../../../common/main/lib/util/completeAddress.ts';
import { InternalSettings } from '../../../../common/main/lib/util/InternalSettings.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { strings } from '../../../../common/main/lib/util/strings.ts';
import { FieldsDialog, fieldRow } from '../../../../common/main/lib/view/FieldsDialog.ts';
import type { TextEditorApi } from '../engine.ts';

const t = texts('DE.Views.HyperlinkSettingsDialog', {
  textTitle: 'Link',
  textExternal: 'Web, mail or file',
  textInternal: 'Place in this file',
  textUrl: 'Address',
  textPlaces: 'Place',
  textDisplay: 'Text',
  textTooltip: 'Tip',
  textSelectFile: 'Choose a file',
  txtNotUrl: 'Type an address such as www.example.com or name@example.com',
  txtHeadings: 'Headings',
  txtBookmarks: 'Bookmarks',
  txtBeginning: 'Beginning of the document',
  txtFirst: 'First slide',
  txtLast: 'Last slide',
  txtNext: 'Next slide',
  txtPrev: 'Previous slide',
  txtSlide: 'Slide {0}',
  txtFirstPage: 'First page',
  txtLastPage: 'Last page',
  txtNextPage: 'Next page',
  txtPrevPage: 'Previous page',
  txtPage: 'Page {0}',
});

const longestAddress = 2083;

/**
 * Prefers the place's own text to the name in the row. A row shown as 'Slide 3: Plan' gives
 * 'Plan', while a slide without a text gives 'Slide 3'.
 */
const nameOf = (record: ItemRecord): string =>
  (record.get('place') as LinkPlace | null)?.text || String(record.get('name'));
const [external, internal] = [0, 1];

/**
 * Places of these kinds are named by a fixed caption, whatever text they carry.
 */
const fixedPlaces: Partial<Record<LinkPlace['kind'], keyof typeof t>> = {
  start: 'txtBeginning',
  firstslide: 'txtFirst',
  lastslide: 'txtLast',
  nextslide: 'txtNext',
  previousslide: 'txtPrev',
};
/** What slides are in PDF files. */
const pageTexts: Partial<Record<keyof typeof t, keyof typeof t>> = {
  txtFirst: 'txtFirstPage',
  txtLast: 'txtLastPage',
  txtNext: 'txtNextPage',
  txtPrev: 'txtPrevPage',
  txtSlide: 'txtPage',
};
/** Kinds of places that stand together under a caption. */
const groups: Partial<Record<LinkPlace['kind'], keyof typeof t>> = { heading: 'txtHeadings', bookmark: 'txtBookmarks' };

interface PlaceRow {
  readonly name: string;
  readonly level: number;
  /** A caption leads nowhere. */
  readonly place: LinkPlace | null;
}

/** The places as rows of a tree: headings and bookmarks below a caption each. */
function rowsOf(places: readonly LinkPlace[], hasPages: boolean): PlaceRow[] {
  // With pages, a key that has a page variant is swapped for it, so txtSlide gives 'Page {0}'.
  // Keys without one, such as txtBeginning, keep their own text.
  const say = (key: keyof typeof t): string => t[(hasPages && pageTexts[key]) || key];
  // Slides are numbered by their order in the list, counting from 1; other kinds of places don't
  // raise the count.
  let slide = 0;
  let group: string | undefined;
  return places.flatMap((place): PlaceRow[] => {
    const { kind, text, level } = place;
    const fixed = fixedPlaces[kind];
    const number = kind === 'slide' ? strings.format(say('txtSlide'), String(++slide)) : '';
    // The second slide with the text 'Costs' becomes 'Slide 2: Costs', and without a text just
    // 'Slide 2', as empty parts are filtered out.
    const name = fixed ? say(fixed) : number ? [number, text].filter(Boolean).join(': ') : text;
    const caption = groups[kind];
    // A heading of level 0 moves to level 1 to make room for its caption; places without a group
    // stay at level 0.
    const row = { name, level: caption ? level + 1 : 0, place };
    // The caption is added only where the group changes, so headings and bookmarks have to arrive
    // as unbroken runs to get one caption each.
    if (!caption || caption === group) return [row];
    group = caption;
    return [{ name: t[caption], level: 0, place: null }, row];
  });
}

/** Asks where a link leads, for its text and for its tip. */
export class HyperlinkSettingsDialog extends FieldsDialog {
  readonly api: TextEditorApi;
  readonly #settings: CHyperlinkProperty;
  readonly #onChosen: (changed: CHyperlinkProperty) => void;
  #kind = external;
  readonly inputUrl: InputFieldBtn;
  readonly inputDisplay: InputField;
  readonly inputTip: InputField;
  readonly #tree: TreeView;
  /** The text follows the address until somebody writes another one. */
  isAutoUpdate: boolean;
  /**
   * Set both by typing and when the text follows a new target.
   */
  isTextChanged = false;

  constructor(api: TextEditorApi, settings: CHyperlinkProperty, onChosen: (changed: CHyperlinkProperty) => void) {
    super({
      title: t.textTitle,
      contentWidth: 340,
      cls: 'link-settings',
      pages: [
        {
          id: 'id-dlg-link-page',
          caption: t.textTitle,
          content: html`<div class="link-kind"></div>
            <div class="setting link-address"><span>${t.textUrl}</span><span class="link-url"></span></div>
            <div class="setting link-place"><span>${t.textPlaces}</span><div class="link-places tree-view"></div></div>
            ${fieldRow(t.textDisplay, 'link-text')}${fieldRow(t.textTooltip, 'link-tip')}`,
        },
      ],
    });
    this.api = api;
    this.#settings = settings;
    this.#onChosen = onChosen;
    const address = settings.get_Value() ?? '';
    // Opens on the places in three cases: the address begins with 'ppaction:', the link is
    // internal and has no address, or it has a bookmark.
    const isPlace =
      /^ppaction:/i.test(address) ||
      (settings.get_InternalHyperlink() !== null && !address) ||
      Boolean(settings.get_Bookmark());
    const canSelectFile = InternalSettings.get<boolean>('has-host-files') === true;
    this.inputUrl = new InputFieldBtn({
      el: this.place('link-url'),
      ariaLabel: t.textUrl,
      iconCls: 'btn-menu-file',
      btnHint: t.textSelectFile,
      maxLength: longestAddress,
      allowBlank: false,
      blankError: t.txtNotUrl,
      validation: (value: string) => this.#isUnchanged(value) || completeAddress(value) !== '' || t.txtNotUrl,
    });
    this.inputUrl._button.setVisible(canSelectFile);
    this.inputUrl.on('button:click', () => this.onSelectFile());
    // An address that stands for a place is kept out of the address field.
    this.inputUrl.setValue(isPlace ? '' : address);
    Object.assign(this.inputUrl._input, { inputMode: 'url', autocomplete: 'off' });
    // Listens to the input element itself, so that the text and the OK button keep up with each
    // keystroke.
    this.inputUrl._input.addEventListener('input', () => this.#follow(this.inputUrl._input.value));
    const text = settings.get_Text();
    this.inputDisplay = new InputField({
      el: this.place('link-text'),
      ariaLabel: t.textDisplay,
      disabled: text === null,
      // Given at once, a text of several lines keeps them.
      value: text ?? '',
    });
    // A link whose text equals its address keeps both in step, and so does one with an empty text.
    // A text such as 'Our site' is left alone, and null, which also disables the field, never
    // follows.
    this.isAutoUpdate = text === '' || (text !== null && text === address);
    this.inputDisplay._input.addEventListener('input', () => {
      this.isTextChanged = true;
      // Emptying the text turns the following on again.
      this.isAutoUpdate = this.inputDisplay._input.value === '';
    });
    this.inputTip = new InputField({ el: this.place('link-tip'), ariaLabel: t.textTooltip });
    this.inputTip.setValue(settings.get_ToolTip() ?? '');
    this.#tree = new TreeView({ el: this.place('link-places'), ariaLabel: t.textPlaces });
    this.#tree.on('item:click', (_view: unknown, _item: unknown, record: ItemRecord) => this.#onPlace(record));
    choiceButtons(this.place('link-kind'), [t.textExternal, t.textInternal], isPlace ? internal : external, (kind) =>
      this.ShowHideElem(kind),
    );
    // Stands last because it needs the tree, the address field and the footer button.
    this.ShowHideElem(isPlace ? internal : external);
  }

  override show(x?: number, y?: number): this {
    super.show(x, y);
    // On a phone the keyboard would hide the rest.
    if (this.#kind === external && !matchMedia('(pointer: coarse)').matches) this.inputUrl.focus();
    return this;
  }

  private get btnOk(): Button {
    // Relies on OK being the first button of the footer.
    return this.getFooterButtons()[0]!;
  }

  /** Whatever the file had as an address stays until somebody types another one. */
  #isUnchanged(value: string): boolean {
    // An empty value never counts as unchanged, so a link that had no address can't pass with an
    // empty field.
    return value !== '' && value === this.#settings.get_Value();
  }

  ShowHideElem(kind: number): void {
    this.#kind = kind;
    this.place('link-address').hidden = kind !== external;
    this.place('link-place').hidden = kind !== internal;
    // Filled once: switching back and forth keeps the rows and the selection. An empty list is
    // asked for again.
    if (kind === internal && !this.#tree.store.length) this.#fillPlaces();
    this.#updateOk();
  }

  #fillPlaces(): void {
    const rows = rowsOf(this.api.kwe_getLinkPlaces(), this.api.isPdfEditor());
    // A row has sub-items if the next one lies deeper. The last row is compared with level 0 and
    // so has none.
    this.#tree.store.reset(
      rows.map((row, index) => ({
        ...row,
        isNotHeader: row.place === null,
        hasSubItems: (rows[index + 1]?.level ?? 0) > row.level,
        isExpanded: true,
        getTipFromName: true,
      })),
    );
    const current = this.#tree.store.models.find((record) => this.#isCurrent(record.get('place') as LinkPlace | null));
    if (!current) return;
    this.#tree.selectRecord(current, true);
    // The first filling can happen in the constructor, before the window is shown, so scrolling
    // waits for the next frame.
    requestAnimationFrame(() => this.#tree.scrollToRecord(current));
  }

  /**
   * Compares by the first thing the place has: heading, then value, then bookmark. The Boolean
   * check keeps captions and places with none of them from matching a link that has no bookmark
   * either.
   */
  #isCurrent(place: LinkPlace | null): boolean {
    const settings = this.#settings;
    if (place?.heading) return place.heading === settings.get_Heading();
    if (place?.value) return place.value === settings.get_Value();
    return Boolean(place?.bookmark) && place?.bookmark === settings.get_Bookmark();
  }

  get #chosenPlace(): LinkPlace | null {
    // Null both when nothing is selected and when the selected row is a caption.
    return (this.#tree.getSelectedRec()?.get('place') as LinkPlace | null | undefined) ?? null;
  }

  #onPlace(record: ItemRecord): void {
    const place = record.get('place') as LinkPlace | null;
    // A caption must not become the link's text, but OK still has to be worked out again, since no
    // place is chosen now.
    if (place) this.#follow(nameOf(record));
    else this.#updateOk();
  }

  /** The target has changed. */
  #follow(text: string): void {
    if (this.isAutoUpdate) {
      this.inputDisplay.setValue(text);
      this.isTextChanged = true;
    }
    this.#updateOk();
  }

  #updateOk(): void {
    // An internal link whose place isn't found among the rows can still be confirmed while nothing
    // is selected, for instance to change only its tip. Selecting a caption ends that, and OK is
    // disabled.
    const keepsPlace = this.#settings.get_InternalHyperlink() !== null && !this.#settings.get_Value();
    const isReady =
      this.#kind === external
        ? this.inputUrl._input.value.trim() !== ''
        : this.#chosenPlace !== null || (keepsPlace && !this.#tree.getSelectedRec());
    this.btnOk.setDisabled(!isReady);
  }

  /** The host has files that a link can lead to. */
  onSelectFile(): void {
    this.api.kwe_getFilePath((path) => {
      // The answer can come after the dialog has closed, when there are no fields left to fill; an
      // empty path changes nothing.
      if (!path || !this.$window) return;
      this.inputUrl.setValue(path);
      this.inputUrl.checkValidate();
      this.#follow(path);
    });
  }

  override onDlgBtnClick(event: Event | string): void {
    // Comes either as the name of the result or as a click on a button that carries it in its
    // 'result' attribute.
    const result = typeof event === 'string' ? event : (event.currentTarget as Element).getAttribute('result');
    if (result !== 'ok') {
      this.close();
      return;
    }
    const { inputUrl } = this;
    // Hands the typed text to the field first, so that the check below judges what stands in the
    // input now.
    inputUrl.setValue(inputUrl._input.value);
    // The dialog stays until the address is right.
    if (this.btnOk.isDisabled() || (this.#kind === external && inputUrl.checkValidate() !== true)) return;
    // The fields and the tree are read while the dialog is still open; the callback runs after it
    // has closed.
    const changed = this.#read();
    this.close();
    this.#onChosen(changed);
  }

  #read(): CHyperlinkProperty {
    const changed = new CHyperlinkProperty();
    const typed = this.inputUrl._input.value;
    // An address that wasn't touched goes back letter for letter; another one is completed first.
    if (this.#kind === external) changed.put_Value(this.#isUnchanged(typed) ? typed : completeAddress(typed));
    else {
      // Without a place the link keeps its own.
      const { value = null, bookmark = null, heading = null } = this.#chosenPlace ?? {};
      // Whatever the chosen place lacks is put as null, and with no place chosen all three are
      // null.
      changed.put_Value(value);
      changed.put_Bookmark(bookmark);
      changed.put_Heading(heading);
    }
    changed.put_ToolTip(this.inputTip._input.value);
    const { value: text } = this.inputDisplay._input;
    // Nobody could see a link without a text: it is named after its target.
    const target = this.#kind === external ? typed.trim() : this.#chosenPlace && nameOf(this.#tree.getSelectedRec()!);
    const before = this.#settings.get_Text();
    changed.put_Text(before === null ? null : text || target || before);
    return changed;
  }
}
