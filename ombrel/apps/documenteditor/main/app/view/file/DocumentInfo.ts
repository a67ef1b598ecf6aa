/*
 * Shows the facts, texts, authors, named properties and statistics of the open document, and
 * writes changes of them back through the api. The constructor builds the rows once; setApi and
 * setMode supply what they depend on, and show fills them. Texts and authors go out through
 * setProps, named properties through a dialog, and the lists are drawn anew from what the api then
 * returns. The mode, the lock and the api's view mode together decide whether anything can be
 * edited, and SetDisabled brings the fields into line with that.
 */
import { c_oVariantTypes } from '#pravik/common/base/codes/binary/variantTypes.ts';
import { UserInfoParser } from '#pravik/common/base/UserInfoParser.ts';
import type { CCore, CoreProps } from '#pravik/common/properties/CCore.ts';
import type { VariantValue } from '#pravik/common/properties/CVariant.ts';
import { setup } from '../../../../../common/main/app/setup.ts';
import { BaseView } from '../../../../../common/main/lib/component/BaseView.ts';
import { Button } from '../../../../../common/main/lib/component/Button.ts';
import { InputField } from '../../../../../common/main/lib/component/fields/InputField.ts';
import type { FileMode } from '../../../../../common/main/lib/controller/frameParts.ts';
import type { FrameApi } from '../../../../../common/main/lib/core/engine.ts';
import { element, html, type Markup } from '../../../../../common/main/lib/core/markup.ts';
import { texts } from '../../../../../common/main/lib/util/Locale.ts';
import { dateToString } from '../../../../../common/main/lib/util/readDate.ts';
import {
  DocumentPropertyDialog,
  type DocumentPropertyOptions,
  textOfProperty,
} from '../../../../../common/main/lib/view/DocumentPropertyDialog.ts';
import { type CountWords, StatisticsTable } from '../statisticsViews.ts';

const t = texts('DE.Views.FileMenuPanels.DocumentInfo', {
  txtDocumentInfo: 'Document info',
  txtPlacement: 'Place',
  txtOwner: 'Owner',
  txtUploaded: 'Uploaded',
  txtAppName: 'Written with',
  txtCreated: 'Created',
  txtModifyDate: 'Last changed',
  txtModifyBy: 'Last changed by',
  txtTitle: 'Title',
  txtTags: 'Tags',
  txtSubject: 'Subject',
  txtComment: 'Comment',
  txtAuthor: 'Authors',
  txtAddText: 'Add text',
  txtAddAuthor: 'Add an author',
  txtRemoveAuthor: 'Remove {0}',
  txtProperties: 'Properties',
  txtAddProperty: 'Add a property',
  txtRemoveProperty: 'Remove the property {0}',
  txtYes: 'Yes',
  txtNo: 'No',
  txtDocumentPropertyUpdateTitle: 'Change the property',
  txtPropertyTitleConflictError: 'There is a property of this name',
});

/** What a host says of the file. */
interface DocumentRecord {
  info?: { folder?: string; owner?: string; uploaded?: string };
}

/**
 * The keys are also the data-row names in the markup, by which _ShowHideInfoItem finds its row.
 */
const factLabels = {
  placement: 'txtPlacement',
  owner: 'txtOwner',
  uploaded: 'txtUploaded',
  application: 'txtAppName',
  date: 'txtCreated',
  modifyDate: 'txtModifyDate',
  modifyBy: 'txtModifyBy',
} as const;
type Fact = keyof typeof factLabels;

/**
 * Each key serves three times: as the name of the row, as the key in fields and as the property
 * that setProps sends. Renaming one here changes what is written to the document.
 */
const textLabels = {
  title: 'txtTitle',
  keywords: 'txtTags',
  subject: 'txtSubject',
  description: 'txtComment',
} as const;
type TextName = keyof typeof textLabels;

/**
 * The counting method is optional, because not each engine behind this panel need have it; setApi
 * looks for it before making the table.
 */
type InformedApi = FrameApi & {
  kwe_getStatistics?(...choice: [...Parameters<CountWords>, isWhole: boolean]): ReturnType<CountWords>;
};

/** What the document says about itself, and what people may change of it. */
export class DocumentInfo extends BaseView {
  api: InformedApi | null = null;
  mode: FileMode = {};
  doc: DocumentRecord = {};
  coreProps: CCore | null = null;
  /**
   * The names as last read from the document, trimmed and without blanks. Adding and removing
   * build a new list from this one and never change it in place.
   */
  authors: string[] = [];
  /**
   * Takes part in isDisabled. The fields follow a change of it only when SetDisabled runs again.
   */
  _locked = false;
  private readonly fields: Readonly<Record<TextName, InputField>>;
  private readonly inputAuthor: InputField;
  private readonly btnAddProperty: Button;
  private statistics: StatisticsTable | null = null;

  constructor() {
    super({ alias: 'DocumentInfo' });
    const row = (name: string, label: string, cls: string): Markup =>
      html`<div class="info-row" data-row="${name}"><span>${label}</span><div class="${cls}"></div></div>`;
    const facts = (...names: Fact[]): Markup[] => names.map((name) => row(name, t[factLabels[name]], 'fact'));
    const names = Object.keys(textLabels) as TextName[];
    const isPdf = setup.savedFormat === 'pdf';
    this.setElement(
      element(html`<div class="document-info"><h2>${t.txtDocumentInfo}</h2>
        ${facts('placement', 'owner', 'uploaded')}<hr class="general">
        ${names.map((name) => row(name, t[textLabels[name]], 'value'))}
        ${row('author', t.txtAuthor, 'authors')}
        ${facts('application', 'date', 'modifyDate', 'modifyBy')}
        <div class="more-properties"><h3>${t.txtProperties}</h3><div class="properties-tab"></div><div class="add-property"></div></div>
        <div class="statistics-box"></div>
      </div>`),
    );
    // There, a file says less of itself.
    this.row('description').hidden = isPdf;
    this.find('.more-properties')!.hidden = isPdf;
    // The text fields look for their places inside the element, so this has to come after
    // setElement.
    this.fields = Object.fromEntries(names.map((name) => [name, this.textField(name)])) as Record<TextName, InputField>;
    const place = this.row('author').appendChild(document.createElement('div'));
    this.inputAuthor = new InputField({
      el: place,
      ariaLabel: t.txtAddAuthor,
      placeHolder: t.txtAddAuthor,
      maxLength: 255,
    });
    // A blank name does no harm to the list, as setAuthors drops it before writing.
    this.inputAuthor.on('changed:after', (_field: unknown, name: string) => this.setAuthors([...this.authors, name]));
    this.btnAddProperty = new Button({
      parentEl: this.find('.add-property'),
      cls: 'btn-text-default',
      caption: t.txtAddProperty,
      canFocused: true,
    });
    this.btnAddProperty.on('click', () => this.onAddPropertyClick());
  }

  /**
   * The name must be one that the constructor wrote into the markup, because the result is used
   * without a test for null.
   */
  private row(name: string): HTMLElement {
    return this.find(`[data-row="${name}"]`)!;
  }

  private textField(name: TextName): InputField {
    const field = new InputField({
      el: this.row(name).querySelector<HTMLElement>('.value')!,
      ariaLabel: t[textLabels[name]],
      placeHolder: t.txtAddText,
      allowBlank: true,
      spellcheck: true,
      ...(name === 'description' && { rows: 3 }),
    });
    // Sends the one property that changed and leaves the others out, so the remaining texts are
    // not written again.
    field.on('changed:after', (_field: unknown, text: string) => this.setProps({ [name]: text }));
    return field;
  }

  private setProps(props: Partial<CoreProps>): void {
    this.api?.kwe_setCoreProps(props);
  }

  setApi(api: InformedApi): void {
    this.api = api;
    // The method is taken off the api to test for it, so it is called with the api as its "this"
    // later on. A second call of setApi makes no second table.
    const { kwe_getStatistics: count } = api;
    if (count && !this.statistics && setup.savedFormat !== 'pdf')
      this.statistics = new StatisticsTable(this.find('.statistics-box')!, (isWithNotes) =>
        count.call(api, isWithNotes, true),
      );
  }

  /**
   * Has to run before anything can be edited: the mode starts empty, and without isEdit the panel
   * counts as disabled.
   */
  setMode(mode: FileMode): this {
    this.mode = mode;
    this.SetDisabled();
    return this;
  }

  override show(): this {
    super.show();
    // Uses the record given last, or the empty one from the start, so the panel can be shown
    // before the host has said anything. The statistics fill in their own time and are not waited
    // for.
    this.updateInfo(this.doc);
    this.updateFileInfo();
    void this.statistics?.fill();
    return this;
  }

  dateToString(value: Date | null | undefined, hideTime = false): string {
    return dateToString(value, this.mode.lang, hideTime);
  }

  /** Shows a fact where there is one; answers whether it is seen. */
  private _ShowHideInfoItem(name: Fact, text: string | null | undefined, isShown = Boolean(text)): boolean {
    const row = this.row(name);
    row.hidden = !isShown;
    row.querySelector('.fact')!.textContent = text ?? '';
    return isShown;
  }

  updateInfo(doc: DocumentRecord): void {
    // Kept for the next show, which calls this method again with it.
    this.doc = doc;
    const { folder, owner, uploaded } = doc.info ?? {};
    // The three calls stand in a list so that each one runs and refreshes its row. Joined with
    // "||", the first visible fact would stop the others from being updated.
    const shown = [
      this._ShowHideInfoItem('placement', folder, folder !== undefined),
      this._ShowHideInfoItem('owner', owner),
      this._ShowHideInfoItem('uploaded', uploaded),
    ];
    // The line below the host's facts makes sense only when at least one of them is visible.
    this.find('hr.general')!.hidden = !shown.includes(true);
    const app = this.api?.kwe_getAppProps();
    // Either part may be missing: the filter drops it together with its space, and if both are
    // missing the empty text hides the row.
    this._ShowHideInfoItem(
      'application',
      [app?.kwe_getApplication(), app?.kwe_getAppVersion()].filter(Boolean).join(' '),
    );
    this.coreProps = this.api?.kwe_getCoreProps() ?? null;
    this._ShowHideInfoItem('date', this.dateToString(this.coreProps?.kwe_getCreated()));
  }

  updateFileInfo(): void {
    // Read afresh each time, since this method also runs right after setAuthors has written.
    this.coreProps = this.api?.kwe_getCoreProps() ?? null;
    const { coreProps: core, fields } = this;
    // Without properties the fields and authors keep what they showed before; the named properties
    // and the disabled state are still brought up to date.
    if (core) {
      this._ShowHideInfoItem('modifyDate', this.dateToString(core.kwe_getModified()));
      this._ShowHideInfoItem('modifyBy', UserInfoParser.getParsedName(core.kwe_getLastModifiedBy() ?? ''));
      fields.title.setValue(core.kwe_getTitle());
      fields.keywords.setValue(core.kwe_getKeywords());
      fields.subject.setValue(core.kwe_getSubject());
      fields.description.setValue(core.kwe_getDescription());
      // Authors are stored as one text with semicolons. "A; ;B" is split into three parts,
      // trimmed, and leaves A and B, as the blank one is filtered out.
      const names = (core.kwe_getCreator() ?? '').split(';');
      this.authors = names.map((name) => name.trim()).filter(Boolean);
      this.showAuthors();
    }
    this.renderCustomProperties();
    // Comes after the authors are read, because an empty list hides the whole row when nothing can
    // be edited.
    this.SetDisabled();
  }

  /**
   * Writes the whole list as one text: with A and B present, adding C sends "A; B; C". An empty
   * list sends an empty text, which clears the authors.
   */
  private setAuthors(authors: readonly string[]): void {
    this.setProps({
      creator: authors
        .map((name) => name.trim())
        .filter(Boolean)
        .join('; '),
    });
    // Draws what the document now holds instead of the list that was passed in, which also empties
    // the input for the next name.
    this.updateFileInfo();
  }

  private showAuthors(): void {
    this.inputAuthor.setValue('');
    const rows = this.authors.map((name, index) => {
      const row = element(
        html`<div class="author"><span>${name}</span>${this.closeTool(t.txtRemoveAuthor.replace('{0}', name))}</div>`,
      );
      // Removes by position and not by name, so that of two authors with the same name only the
      // chosen one goes. The positions stay right because each change draws the rows anew.
      row
        .querySelector('.close')!
        .addEventListener('click', () => this.setAuthors(this.authors.filter((_, place) => place !== index)));
      return row;
    });
    this.row('author')
      .querySelector('.authors')!
      .replaceChildren(...rows);
  }

  private closeTool(label: string): Markup {
    return html`<button type="button" class="tool close img-colored" aria-label="${label}" data-hint="2" data-hint-direction="right" data-hint-offset="small">×</button>`;
  }

  // Properties that the author has named

  private textOf(type: number | undefined, value: VariantValue | null | undefined): string {
    // The type is asked before the value, so a yes-or-no property without a value reads as "No"
    // and not as an empty text.
    if (type === c_oVariantTypes.vtBool) return value ? t.txtYes : t.txtNo;
    if (value instanceof Date) return this.dateToString(value, true);
    return typeof value === 'number' ? textOfProperty(value) : String(value ?? '');
  }

  tplCustomProperty(name: string, type: number | undefined, value: VariantValue | null | undefined): Markup {
    return html`<div class="info-row" data-custom-property><span>${name}</span><div>
      <input type="text" class="form-control" spellcheck="false" readonly aria-label="${name}" value="${this.textOf(type, value)}">
      ${this.closeTool(t.txtRemoveProperty.replace('{0}', name))}
    </div></div>`;
  }

  renderCustomProperties(): void {
    const { api } = this;
    if (!api) return;
    // Each row remembers its index in the api's list, by which it is later changed or removed. The
    // indexes hold only as long as the list does, so whatever alters it here draws it again.
    const rows = api.kwe_getAllCustomProperties().map((property, index) => {
      const name = property.kwe_getName() ?? '';
      const row = element(this.tplCustomProperty(name, property.kwe_getType(), property.kwe_getValue()));
      row.addEventListener('click', ({ target }) => {
        // Asked at the time of the click, because the rows are not drawn again when only the mode
        // changes. The close button stays in the markup even while nothing can be edited.
        if (this.isDisabled || !(target instanceof Element)) return;
        if (target.closest('.close')) {
          api.kwe_removeCustomProperty(index);
          // The rows after the removed one would now point one place too far: after removing 1,
          // the former 2 is 1.
          this.renderCustomProperties();
        } else if (target.closest('input')) this.changeProperty(index);
      });
      return row;
    });
    this.find('.properties-tab')!.replaceChildren(...rows);
  }

  private changeProperty(index: number): void {
    // Somebody may have changed it since the list was drawn.
    const property = this.api?.kwe_getAllCustomProperties()[index];
    if (!property) return;
    // Passed on as the property's own name, so that keeping it in the dialog isn't taken for a
    // conflict.
    const name = property.kwe_getName();
    this.askProperty(
      {
        title: t.txtDocumentPropertyUpdateTitle,
        defaultValue: { name, type: property.kwe_getType(), value: property.kwe_getValue() },
      },
      name,
      (...values) => this.api?.kwe_modifyCustomProperty(index, ...values),
    );
  }

  onAddPropertyClick(): void {
    // There is no own name here, so each name already in use is refused.
    this.askProperty({}, undefined, (...values) => this.api?.kwe_addCustomProperty(...values));
  }

  private askProperty(
    options: DocumentPropertyOptions,
    ownName: string | undefined,
    apply: (...values: Parameters<FrameApi['kwe_addCustomProperty']>) => void,
  ): void {
    // Asks the api on each check and not once at the opening, so names added while the dialog is
    // open count too.
    const isTaken = (name: string): boolean =>
      name !== ownName && (this.api?.kwe_getAllCustomProperties() ?? []).some((one) => one.kwe_getName() === name);
    new DocumentPropertyDialog({
      ...options,
      lang: this.mode.lang,
      // The answer is true for a free name and otherwise the message to show.
      nameValidator: (name) => !isTaken(name) || t.txtPropertyTitleConflictError,
      handler: (result, ...values) => {
        // Any other way of closing the dialog leaves the document as it was.
        if (result !== 'ok') return;
        apply(...values);
        this.renderCustomProperties();
      },
    }).show();
  }

  /**
   * Worked out on each use from three sources; one of them is enough to stop editing. A missing
   * api alone doesn't disable, which is why the calls to it elsewhere are optional.
   */
  private get isDisabled(): boolean {
    return !this.mode.isEdit || this._locked || Boolean(this.api?.isViewMode);
  }

  SetDisabled(): void {
    const { isDisabled } = this;
    for (const field of [...Object.values(this.fields), this.inputAuthor]) {
      field.setDisabled(isDisabled);
      // The hints invite the person to type, so they are emptied while typing is impossible and
      // put back afterwards.
      field._input.placeholder = isDisabled ? '' : field === this.inputAuthor ? t.txtAddAuthor : t.txtAddText;
    }
    this.btnAddProperty.setVisible(!isDisabled);
    this.inputAuthor.el.hidden = isDisabled;
    // While editing is possible the row stays even without authors, since it holds the input for
    // adding one.
    this.row('author').hidden = isDisabled && this.authors.length === 0;
    this.el.classList.toggle('disabled-info', isDisabled);
  }
}
