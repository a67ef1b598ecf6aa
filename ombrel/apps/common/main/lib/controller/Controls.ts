/*
 * Answers the document api when a content control or an older form field wants input. Each request
 * opens what fits its type: a list, a calendar or a signature pad in a ChoicePanel, the picture
 * picker, or a small menu for a table of contents. What is chosen goes back to the api under the
 * control's id, after the panel has closed. The api must be given through setApi first, since that
 * registers the callbacks.
 */
import { c_oKweContentControlSpecificType as Kind } from '#pravik/common/base/codes/binary/documentControls.ts';
import type { ViewBox } from '#pravik/common/view/touch/types.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import type { ControlRequest } from '#pravik/word/document/forms/documentControls.ts';
import type { FieldChoiceRequest } from '#pravik/word/document/forms/olderForms.ts';
import { Menu } from '../component/menus/Menu.ts';
import type { MenuItem } from '../component/menus/MenuItem.ts';
import { Controller } from '../core/Controller.ts';
import { ChoicePanel } from '../view/controls/ChoicePanel.ts';
import { DateChoice } from '../view/controls/DateChoice.ts';
import { ItemChoice } from '../view/controls/ItemChoice.ts';
import { SignaturePad } from '../view/controls/SignaturePad.ts';
import { controlTexts as t } from '../view/controls/texts.ts';

declare module '../core/Application.ts' {
  interface ApplicationControllers {
    Controls: Controls;
  }
}

/** Files know no zones: what the clock shows is the same everywhere. */
const fromFile = (stored: Date): Date => new Date(stored.toISOString().slice(0, -1));
/**
 * The reverse of fromFile: the local clock's numbers are stored as if they were UTC. 14:30 here
 * becomes 14:30Z in any zone, and fromFile drops the Z, so 14:30 is read back as local time.
 * Milliseconds are lost.
 */
const forFile = (date: Date): Date =>
  new Date(
    Date.UTC(
      date.getFullYear(),
      date.getMonth(),
      date.getDate(),
      date.getHours(),
      date.getMinutes(),
      date.getSeconds(),
    ),
  );

/** Offers what the content controls of a text ask for: the items of a list, a day, a picture. */
export class Controls extends Controller {
  private api: kwe_docs_api | null = null;

  setApi(api: kwe_docs_api): this {
    this.api = api;
    api.kwe_registerCallback(
      'kwe_onShowContentControlsActions',
      (request: ControlRequest, _x: number, _y: number, box: ViewBox) => this.ask(request, box),
    );
    api.kwe_registerCallback('kwe_onShowFormFieldItems', (request: FieldChoiceRequest, box: ViewBox) =>
      this.askForFieldItem(api, request, box),
    );
    // Closes whichever panel is current, since the callback doesn't say which control it belonged
    // to.
    api.kwe_registerCallback('kwe_onHideContentControlsActions', () => ChoicePanel.current?.close());
    return this;
  }

  private ask(request: ControlRequest, box: ViewBox): void {
    const { api } = this;
    // The item and day panels read `pr` without a check of their own and rely on this one.
    if (!api || !request.pr) return;
    const { Id: id } = request.obj;
    switch (request.type) {
      case Kind.ComboBox:
      case Kind.DropDownList:
        this.askForItem(api, request, box);
        break;
      case Kind.DateTime:
        this.askForDay(api, request, box);
        break;
      case Kind.Picture:
        api.kwe_pickControlPicture(id);
        break;
      case Kind.Signature:
        this.askForSignature(api, id, box);
        break;
      case Kind.TOC:
        this.offerUpdate(api, box);
        break;
    }
  }

  /** Opens a panel. Whoever types instead of choosing types into the control. */
  private open(
    api: kwe_docs_api,
    title: string,
    content: HTMLElement,
    box: ViewBox,
    { canType = false, isByKey = false }: { canType?: boolean; isByKey?: boolean } = {},
  ): ChoicePanel {
    // On a phone the panel takes no focus, and closing it doesn't turn key events back on.
    // Elsewhere it takes focus if it was opened by key or if the control can't be typed into.
    const isPhone = api.isMobileVersion;
    const panel = new ChoicePanel(content, {
      title,
      hasFocus: !isPhone && (isByKey || !canType),
      ...(canType && { onLetter: (letter: string) => api.EnterText(Array.from(letter, (one) => one.codePointAt(0)!)) }),
      // The page is measured again because a sheet may have covered part of it, and the keys go
      // back to the editor.
      onClose: () => {
        api.Resize();
        if (!isPhone) api.kwe_enableKeyEvents(true);
      },
    });
    // Has to come before `isSheet` is read and the page is measured.
    panel.show(box);
    if (!panel.isSheet) return panel;
    // The sheet covers the lower part of the page: the control is seen above it.
    api.Resize();
    // Comes after the resize, so that the selection is shown within the smaller page.
    api.kwe_showSelection();
    return panel;
  }

  /** On a phone the keyboard comes only for those who ask for it. What they type takes the place of what was chosen. */
  private typing(api: kwe_docs_api, { Id }: ControlRequest['obj'], canType: boolean): (() => void) | undefined {
    // Without a handler the choice gets no typing entry of this kind; off the phone, letters reach
    // the control through `onLetter` in `open`.
    if (!canType || !api.isMobileVersion) return undefined;
    return () => {
      ChoicePanel.current?.close();
      // Selecting the whole control is what makes the typed text replace the old one, so it
      // happens before keys are enabled.
      api.kwe_selectControl(Id);
      api.kwe_enableKeyEvents(true);
    };
  }

  private askForItem(api: kwe_docs_api, { obj: control, pr, isByKey }: ControlRequest, box: ViewBox): void {
    const isCombo = control.IsComboBox();
    // A control with neither kind of settings gets an empty list.
    const choices = pr!.ComboBoxPr ?? pr!.DropDownPr;
    const items = (choices?.ListItems ?? []).map(({ DisplayText, Value }) => ({
      text: DisplayText || Value,
      value: Value,
    }));
    // A placeholder's inner text is a prompt and not a value, so it must not appear as the current
    // choice.
    const isFilled = !control.IsPlaceHolder();
    const choice = new ItemChoice({
      items,
      current: isFilled ? control.GetInnerText() : '',
      isFilled,
      // `panel` is declared further down. That works because this runs only once somebody chooses,
      // when the panel is already open. No item is passed on as null.
      onChoose: (item) => {
        panel.close();
        api.kwe_chooseListItem(control.Id, item?.value ?? null);
      },
      onType: this.typing(api, control, isCombo),
    });
    const panel = this.open(api, pr!.Alias || t.textList, choice.el, box, { canType: isCombo, isByKey });
  }

  /** A list in a form of an older document. */
  private askForFieldItem(
    api: kwe_docs_api,
    { field, items, current, isByKey }: FieldChoiceRequest,
    box: ViewBox,
  ): void {
    // These fields know their items by position, so the index serves as the value: the third item
    // has "2", which is turned back into the number 2 when chosen. A `current` outside the list
    // leaves nothing marked.
    const choice = new ItemChoice({
      items: items.map((text, index) => ({ text, value: String(index) })),
      current: items[current] ?? '',
      isFilled: false,
      onChoose: (item) => {
        panel.close();
        if (item) api.kwe_chooseFieldItem(field, Number(item.value));
      },
    });
    const panel = this.open(api, t.textList, choice.el, box, { isByKey });
  }

  private askForDay(api: kwe_docs_api, request: ControlRequest, box: ViewBox): void {
    const { obj: control, pr, language, calendar, time, isByKey } = request;
    // There may be no stored day; then the empty value goes on as it is, without conversion.
    const stored = control.getShownDay();
    const choice = new DateChoice({
      date: stored && fromFile(stored),
      calendar,
      time,
      isFilled: !control.IsPlaceHolder(),
      language,
      // An empty day is handed on as well, and only a real one is converted for the file.
      onChoose: (day) => {
        panel.close();
        api.kwe_setControlDate(control.Id, day && forFile(day));
      },
      onType: this.typing(api, control, true),
    });
    const panel = this.open(api, pr!.Alias || t.textDate, choice.el, box, { canType: true, isByKey });
  }

  private askForSignature(api: kwe_docs_api, id: string, box: ViewBox): void {
    const pad = new SignaturePad({
      onSign: (picture) => {
        panel.close();
        void api.kwe_setControlPicture(id, picture);
      },
      // Offers a picture from elsewhere in place of a drawn signature, by the same picker that
      // picture controls use.
      onPicture: () => {
        panel.close();
        api.kwe_pickControlPicture(id);
      },
    });
    const panel = this.open(api, t.textSign, pad.el, box);
  }

  private offerUpdate(api: kwe_docs_api, { left, top }: ViewBox): void {
    const menu = new Menu({ items: [{ caption: t.textUpdateAll }, { caption: t.textUpdatePages }] });
    // The captions tell the entries apart: the api gets true for updating page numbers only and
    // false for updating everything.
    menu.on('item:click', (_menu: Menu, { caption }: MenuItem) =>
      api.kwe_UpdateTablesOfContents(caption === t.textUpdatePages),
    );
    // Each request makes a new menu, so it is discarded after hiding, a turn later, when the
    // handlers of the hide event have finished.
    menu.on('hide:after', () => setTimeout(() => menu.discard()));
    // The click that asked for it would close it.
    setTimeout(() => menu.showAt(left, top));
  }
}
