import { g_inputContext } from '#pravik/common/base/globals.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import type { FormData } from '#pravik/word/forms/formsData.ts';
import { mainTexts } from '../../../../common/main/app/controller/main/texts.ts';
import { phoneWidth } from '../../../../common/main/app/view/Viewport.ts';
import type { Button } from '../../../../common/main/lib/component/Button.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { quietNotice } from '../../../../common/main/lib/component/quietNotice.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { Gateway } from '../../../../common/main/lib/core/Gateway.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { whenKeyboardGoes } from '../../../../common/main/lib/util/whenKeyboardGoes.ts';
import type { Header } from '../../../../common/main/lib/view/Header.ts';
import { type FillingAction, FillingBar } from '../view/FillingBar.ts';

const t = texts('DE.Controllers.Filling', {
  capFill: 'Filling in',
  tipFill: 'Change nothing but the fields of the form',
  textSend: 'Send',
  tipSend: 'Send the document back as it is filled in now',
  textMissing: 'Some fields still have to be filled in.',
});

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    Filling: Filling;
  }
}

/** What the host asks for when it opens a document. */
interface FillingConfig {
  /** "edit", "fill" or "view"; without it the document tells. */
  readonly purpose?: string;
  /** The host takes the document when it is filled in. */
  readonly canSubmit?: boolean;
}

/** What the keyboard writes into: the text itself, or a field that lies over a page. */
function writtenField(): HTMLElement | null {
  const { activeElement: active } = document;
  const isWritten = active === g_inputContext?.HtmlArea || active?.matches('textarea.pdf-field, input.pdf-field');
  return isWritten ? (active as HTMLElement | null) : null;
}

/** Leads people through what is there to be filled in, and sends it to where it came from. */
export class Filling extends Controller {
  api: kwe_docs_api | null = null;
  private config: FillingConfig = {};
  private bar: FillingBar | null = null;
  private sendButton: Button | null = null;
  private readonly item = new MenuItem({
    caption: t.tipFill,
    header: t.capFill,
    iconCls: 'btn-edit',
    checkable: true,
    // One of the modes of the title bar.
    value: 'view-form',
    toggleGroup: 'docmode',
  });

  override onLaunch(): void {
    Gateway.on('init', ({ config }: { config?: FillingConfig }) => {
      this.config = config ?? {};
    });
    NotificationCenter.on('protect:update', () => this.arrange());
    NotificationCenter.on('editing:changed', () => this.arrange());
    NotificationCenter.on('doc:mode-changed', () => {
      if (this.item.checked) this.showMode();
      this.arrange();
    });
    this.item.on('click', () => {
      // Who only reads can't fill in.
      if (this.api?.isViewMode) NotificationCenter.trigger('doc:mode-apply', 'edit', true);
      this.turn(true);
    });
  }

  setApi(api: kwe_docs_api): void {
    this.api = api;
    const { boxSdk, header } = this.getApplication().getController('Viewport')!;
    this.bar = new FillingBar(boxSdk, (action) => this.run(action));
    api.kwe_registerCallback('kwe_onDocumentContentReady', () => this.begin(header));
    api.kwe_registerCallback('kwe_onSubmitForm', (values: readonly FormData[]) => Gateway.submitForm(values));
    api.kwe_registerCallback('kwe_onAllRequiredFormsFilled', (isFilled: boolean) => this.bar?.setReady(isFilled));
    api.kwe_registerCallback('kwe_onFormsMissing', (_count: number, isWrongFormat = false) => {
      quietNotice(isWrongFormat ? mainTexts.errorFormFormat : t.textMissing, boxSdk);
      this.followField();
    });
    phoneWidth.addEventListener('change', () => this.arrange());
    // Phones have no key that puts the keyboard away.
    if (!api.isMobileVersion) return;
    // A field that goes as it is left tells nobody above it afterwards.
    for (const name of ['focus', 'blur'])
      document.addEventListener(name, () => setTimeout(() => this.arrange()), { capture: true });
    whenKeyboardGoes(() => {
      if (this.bar?.el.hidden === false) writtenField()?.blur();
    });
  }

  /** Where something is to be written, the keyboard of a phone comes; it goes where something is to be chosen. */
  private followField(): void {
    const { api } = this;
    if (!api) return;
    const isWritten = !api.isMobileVersion || api.kwe_isInWrittenField();
    api.kwe_enableKeyEvents(true, isWritten);
    if (!isWritten) g_inputContext?.HtmlArea?.blur();
  }

  /** A form is there to be filled in, unless the host wants it edited. */
  private begin(header: Header): void {
    const { api, config } = this;
    if (!api || api.isViewMode) return;
    const slot = header.find('.header-tools');
    if (config.canSubmit && slot && !this.sendButton) {
      this.sendButton = header.createTitleButton('btn-share', slot, { caption: t.textSend, hint: t.tipSend });
      this.sendButton.on('click', () => void api.kwe_SendForm());
    }
    const hasForms = api.GetAllFormsData().length > 0;
    if (hasForms) this.offerMode(header);
    if (hasForms && config.purpose !== 'fill') header.addStartFill(() => this.turn(true));
    const { isReviewOnly, isCommentsOnly } = api.kwe_getDocumentProtection();
    // Who protected the text asks for something else.
    const isForm = hasForms && !isReviewOnly && !isCommentsOnly;
    this.turn(config.purpose === 'fill' || (isForm && config.purpose !== 'edit'));
  }

  /** Somebody wants to edit the text, not the form. */
  leave(): void {
    if (this.canLeave()) this.turn(false);
  }

  private canLeave(): boolean {
    return this.config.purpose !== 'fill' && this.api?.kwe_canLeaveFilling() === true;
  }

  private offerMode({ btnDocMode }: Header): void {
    const modes = btnDocMode?.menu;
    if (!(modes instanceof Menu) || modes.getItems(true).includes(this.item)) return;
    modes.addItem(this.item);
    if (this.config.purpose !== 'fill') return;
    // The host wants nothing else changed.
    const others = modes.getItems(true).filter(({ value }) => value === 'edit' || value === 'review');
    for (const item of others) modes.removeItem(item);
  }

  turn(isOn: boolean): void {
    const wasOn = this.item.checked;
    this.item.setChecked(isOn, true);
    this.api?.kwe_setFillingMode(isOn);
    this.arrange();
    if (isOn || wasOn) this.showMode();
  }

  /** The title bar says what people do: fill in, or edit again. */
  private showMode(): void {
    const { header } = this.getApplication().getController('Viewport')!;
    this.offerMode(header);
    header.changeDocMode(this.item.checked ? 'view-form' : null);
  }

  private arrange(): void {
    const { api } = this;
    if (!api) return;
    const { isFormsOnly = false, isReadOnly = false } = api.kwe_getDocumentProtection() ?? {};
    const isFilling = !api.isViewMode && (isFormsOnly || isReadOnly);
    const hasPlaces = isFilling && api.kwe_hasFillingPlaces();
    const shown: FillingAction[] = hasPlaces ? ['previous', 'next'] : [];
    const isKeyboardUp = writtenField() !== null;
    if (api.isMobileVersion && (hasPlaces || isKeyboardUp)) shown.push('done');
    if (isFormsOnly && hasPlaces) shown.push('clear');
    if (this.canLeave()) shown.push('edit');
    if (this.config.canSubmit) shown.push('send');
    this.bar?.show(isFilling ? shown : [], isKeyboardUp);
    const { btnStartFill } = this.getApplication().getController('Viewport')!.header;
    btnStartFill?.setVisible(!api.isViewMode && !isFilling);
    if (!api.isViewMode) this.hideTools(isFilling && this.item.checked && phoneWidth.matches);
  }

  private hasHiddenTools = false;
  /** A phone has more room for the form without tools that nobody can use now. Those of a protected text can end that. */
  private hideTools(isWanted: boolean): void {
    const isHidden = isWanted && (this.config.purpose === 'fill' || this.canLeave());
    if (isHidden === this.hasHiddenTools) return;
    this.hasHiddenTools = isHidden;
    this.getApplication().getController('Viewport')!.setMode({ isEdit: !isHidden });
  }

  private run(action: FillingAction): void {
    const { api } = this;
    if (!api) return;
    if (action === 'edit') this.leave();
    else if (action === 'clear') api.kwe_ClearAllSpecialForms();
    else if (action === 'send') void api.kwe_SendForm();
    else if (action === 'done') writtenField()?.blur();
    else {
      api.kwe_MoveToFillingForm(action === 'next');
      this.followField();
    }
    if (action === 'edit' || action === 'clear') NotificationCenter.trigger('edit:complete');
  }
}
