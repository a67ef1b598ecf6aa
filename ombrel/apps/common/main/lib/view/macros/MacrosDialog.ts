/*
 * Shows a window for the scripts kept with a document: its macros and, where the api offers them,
 * its custom functions. Both lists hold records in stores; selecting one makes it the selected
 * item in _state and puts its text into the one code editor. What is typed goes back into that
 * record straight away, so a run uses the text as it stands. The lists are written to the
 * document, as JSON, when the window ends with 'ok'. The constructor builds the controls and
 * starts the loading, and show() measures the header once there is a layout.
 */
import { newGuid } from '#pravik/common/base/ids/newGuid.ts';
import { parseMacros } from '#pravik/common/macros/macroList.ts';
import type { ScriptResult } from '#pravik/common/scripts/scriptsApi.ts';
import { onPainted } from '#pravik/common/view/frames.ts';
import { Button } from '../../component/Button.ts';
import { CheckBox } from '../../component/fields/CheckBox.ts';
import { ListView } from '../../component/lists/ListView.ts';
import { DataViewStore, type ItemRecord } from '../../component/stores.ts';
import { Window } from '../../component/Window.ts';
import { html } from '../../core/markup.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { Common } from '../../core/namespaces.ts';
import { getBoundingClientRect } from '../../util/geometry.ts';
import { texts } from '../../util/Locale.ts';
import { TextInputDialog } from '../TextInputDialog.ts';
import { CodeEditor, type CodePosition } from './CodeEditor.ts';
import {
  type Breakpoint,
  breakpointsOf,
  collapsedAt,
  importModules,
  newFunction,
  newMacro,
  nextNumber,
} from './macroItems.ts';

declare module '../../core/namespaces.ts' {
  interface CommonViews {
    MacrosDialog: typeof MacrosDialog;
  }
}

const t = texts('Common.Views.MacrosDialog', {
  textTitle: 'Macros',
  textMacros: 'Macros',
  textCustomFunction: 'Custom function',
  textCustomFunctions: 'Custom functions',
  textFunctions: 'Functions',
  textMacro: 'Macro',
  textCode: 'Script',
  tipAddMacro: 'Add a macro',
  tipAddFunction: 'Add a custom function',
  textUndo: 'Undo',
  textRedo: 'Redo',
  textRun: 'Run',
  textDebug: 'Debug',
  tipDebug: 'Run, and show what the script writes to its console',
  textCopy: 'Copy',
  textRename: 'Rename',
  textDelete: 'Delete',
  textAutostart: 'Start with the document',
  textSave: 'Save',
  textCancel: 'Cancel',
  textOutput: 'What the script says',
  textRunning: 'Running…',
  textDone: 'Done.',
  textLine: 'Line {0}: {1}',
});

/** What the dialog needs of an editor. */
export interface MacroApi {
  pluginMethod_GetMacros(): string;
  readonly macros: { SetData(text: string): boolean };
  pluginMethod_GetVBAMacros(): Promise<string>;
  /** Runs a script on the document. */
  runScript(source: string): Promise<ScriptResult>;
  /** The functions of a workbook's own. */
  kwe_getCustomFunctions?(): string;
  /**
   * Optional by itself: kwe_getCustomFunctions decides whether the list of functions exists, and
   * without this method the functions are not handed back.
   */
  SetCustomFunctions?(functions: string): unknown;
}

export interface MacrosDialogOptions {
  api: MacroApi;
  /** A script to begin a new macro with. */
  script?: string;
  /**
   * Called with whatever result the window gives, before the macros are handed to the document.
   */
  handler?: (dialog: MacrosDialog, result: string) => void;
}

const ItemTypes = { Macros: 0, CustomFunction: 1 } as const;
type ItemType = (typeof ItemTypes)[keyof typeof ItemTypes];

/**
 * Where the cursor goes in a script with no remembered place. CodeEditor counts columns from 1 and
 * clamps, so column 0 means the start of the line, and a script of one line gets the cursor there.
 */
const firstPlace: CodePosition = { row: 3, column: 0 };
const headerGap = 10;
const resizePause = 100;
const createGuid = (): string => newGuid().replace(/[{}-]/g, '');
const textOf = (record: ItemRecord, field: string): string => String(record.get(field) ?? '');

/** Lets people keep scripts with the document, write and run them. */
export class MacrosDialog extends Window {
  readonly ItemTypes = ItemTypes;
  readonly api: MacroApi;
  readonly listMacros: ListView;
  readonly listFunctions: ListView | null;
  readonly breakpoints: Breakpoint[] = [];
  readonly collapsibleHeaderItems = ['btnRun', 'btnDebug', 'btnCopy', 'btnRename', 'btnDelete'];
  /**
   * currentValue and currentPos mirror the record in selectedItem; run() takes its script from
   * here. selectedItem is null until the lists are filled, and again when the last item of a list
   * is deleted.
   */
  readonly _state: {
    selectedItem: { record: ItemRecord; type: ItemType } | null;
    currentValue: string;
    currentPos: CodePosition;
    isFunctionsSupport: boolean;
  };
  private readonly buttons: Readonly<Record<string, Button>>;
  private readonly chAutostart: CheckBox;
  private readonly output: HTMLElement;
  private readonly onClosed: MacrosDialogOptions['handler'];
  private codeEditor!: CodeEditor;

  /**
   * The order matters: render() precedes the lookups of elements, and fill() comes last because it
   * leads to selectItem, which uses both lists, the buttons, the checkbox and the code editor.
   * fill() is not awaited, so the window can be shown before its macros have come.
   */
  constructor({ api, script, handler }: MacrosDialogOptions) {
    const isFunctionsSupport = api.kwe_getCustomFunctions !== undefined;
    const list = (name: string, title: string) =>
      html`<div class="macro-list-header"><span class="macro-list-title">${title}</span><span class="add-${name}"></span></div><div class="list-${name}"></div>`;
    super({
      title: t.textTitle,
      cls: 'macros-dlg',
      resizable: true,
      minwidth: 500,
      minheight: 360,
      buttons: [
        { value: 'ok', caption: t.textSave, primary: true },
        { value: 'cancel', caption: t.textCancel },
      ],
      tpl: html`<div class="macros-panes">
        <div class="macros-left">${list('macros', t.textMacros)}${isFunctionsSupport && list('functions', t.textCustomFunctions)}</div>
        <div class="macros-right">
          <div class="macros-header"></div>
          <div class="macros-code"></div>
          <div class="macros-output" role="log" aria-label="${t.textOutput}" hidden></div>
        </div>
      </div>`,
      handler: (result) => this._handleInput(result),
    });
    this.api = api;
    this.onClosed = handler;
    this._state = { selectedItem: null, currentValue: '', currentPos: firstPlace, isFunctionsSupport };
    this.render();
    this.output = this.getChild('.macros-output')!;
    this.listMacros = this.makeList('macros', ItemTypes.Macros, t.textMacros);
    this.listFunctions = isFunctionsSupport
      ? this.makeList('functions', ItemTypes.CustomFunction, t.textCustomFunctions)
      : null;
    const header = this.getChild('.macros-header')!;
    // The class macro-only marks what selectItem hides while a custom function is selected. The
    // click handlers look up codeEditor when they run, so the buttons can be made before it
    // exists.
    const add = (icon: string, caption: string, run: () => void, hint = caption, isForMacros = false): Button => {
      const button = new Button({
        parentEl: header,
        cls: `btn-toolbar${isForMacros ? ' macro-only' : ''}`,
        iconCls: `toolbar__icon ${icon}`,
        caption,
        hint,
        canFocused: true,
        ariaLabel: caption,
      });
      button.on('click', run);
      return button;
    };
    this.buttons = {
      btnUndo: add('btn-undo', '', () => this.codeEditor.undo(), t.textUndo),
      btnRedo: add('btn-redo', '', () => this.codeEditor.redo(), t.textRedo),
      btnRun: add('btn-macros', t.textRun, () => void this.run(false), t.textRun, true),
      btnDebug: add('btn-eye', t.textDebug, () => void this.run(true), t.tipDebug, true),
      btnCopy: add('btn-copy', t.textCopy, () => this.onCopyItem()),
      btnRename: add('btn-edit', t.textRename, () => this.onRenameItem()),
      btnDelete: add('btn-delete', t.textDelete, () => this.onDeleteItem()),
    };
    const place = header.appendChild(document.createElement('div'));
    place.className = 'macro-only macro-autostart';
    this.chAutostart = new CheckBox({ el: place, labelText: t.textAutostart });
    this.chAutostart.on('change', () =>
      this._state.selectedItem?.record.set('autostart', this.chAutostart.getValue() === 'checked'),
    );
    this.createCodeEditor();
    void this.fill(script);
  }

  private makeList(name: string, type: ItemType, ariaLabel: string): ListView {
    const list = new ListView({
      el: this.getChild(`.list-${name}`)!,
      ariaLabel,
      store: new DataViewStore(),
      itemTemplate: ({ name: text }) => html`<span>${text}</span>`,
    });
    list.on('item:select', (_list: ListView, _view: unknown, record: ItemRecord) => this.selectItem(record, type));
    const hint = type === ItemTypes.Macros ? t.tipAddMacro : t.tipAddFunction;
    const button = new Button({
      parentEl: this.getChild(`.add-${name}`),
      cls: 'btn-toolbar',
      iconCls: 'toolbar__icon btn-add',
      hint,
      ariaLabel: hint,
      canFocused: true,
    });
    button.on('click', () => (type === ItemTypes.Macros ? this.onCreateMacros() : this.onCreateFunction()));
    return list;
  }

  /**
   * Hides the place by visibility, which unlike display keeps its layout, until theme and text are
   * set. CodeEditor fires 'ready' in a microtask after its constructor, so a listener added here
   * still hears it.
   */
  private createCodeEditor(): void {
    const place = this.getChild('.macros-code')!;
    place.style.visibility = 'hidden';
    const editor = new CodeEditor(place, t.textCode);
    this.codeEditor = editor;
    editor.on('ready', () => {
      editor.updateTheme();
      editor.setValue(this._state.currentValue, this._state.currentPos, !this._state.selectedItem);
      setTimeout(() => (place.style.visibility = ''), 10);
    });
    // Moves of the cursor come here too, and so does the selection that setValue dispatches. The
    // text goes to whichever record selectedItem names at that moment, so selectedItem must change
    // before the editor's text does.
    editor.on('change', (value: string, position: CodePosition) => {
      const { selectedItem } = this._state;
      if (!selectedItem) return;
      Object.assign(this._state, { currentValue: value, currentPos: position });
      // Silent, as the list shows just the name, which typing does not alter.
      selectedItem.record.set({ value, currentPos: position }, { silent: true });
    });
    // Escape leads out of the code to the first footer button, because Tab indents there instead
    // of moving the focus.
    editor.on('leave', () => this.getFooterButtons()[0]?.btnEl.focus());
    this.on('close', () => editor.destroy());
  }

  /**
   * The header is measured after super.show(), since elements outside the layout have no width to
   * measure.
   */
  override show(x?: number, y?: number): this {
    super.show(x, y);
    this.calcHeaderBreakpoints();
    this.collapseHeaderItems();
    this.updateCustomFunctionLabel();
    let isWaiting = false;
    this.on('resizing resize', () => {
      if (isWaiting) return;
      isWaiting = true;
      // The first event of a burst starts the timer and the others are dropped. The width is read
      // when the timer fires, so thirty events within 100 ms cost one pass and still end with the
      // latest width. The window may have closed meanwhile.
      setTimeout(() => {
        isWaiting = false;
        if (this.isVisible()) this.collapseHeaderItems();
      }, resizePause);
    });
    return this;
  }

  override getFocusedComponents(): ReturnType<Window['getFocusedComponents']> {
    const lists = [this.listMacros, ...(this.listFunctions ? [this.listFunctions] : [])];
    return [...lists, ...Object.values(this.buttons), this.chAutostart, ...this.getFooterButtons()];
  }

  // The header is as wide as the window leaves it

  private captionOf(name: string): HTMLElement | null {
    return this.buttons[name]?.el.querySelector<HTMLElement>('.caption') ?? null;
  }

  /**
   * Shows each caption for a moment to measure its button at full width, then puts it back as it
   * was. A button 90 wide with a caption of 50 counts as 90 expanded and 40 collapsed; one that
   * cannot collapse gets the same number twice.
   */
  calcHeaderBreakpoints(): void {
    const outerWidth = (element: HTMLElement): number => {
      const { marginLeft, marginRight } = getComputedStyle(element);
      return element.offsetWidth + Number.parseFloat(marginLeft) + Number.parseFloat(marginRight);
    };
    const items = Object.entries(this.buttons).map(([name, { el }]) => {
      const caption = this.collapsibleHeaderItems.includes(name) ? this.captionOf(name) : null;
      const wasHidden = caption?.hidden === true;
      if (caption) caption.hidden = false;
      const expanded = outerWidth(el);
      const collapsed = caption ? expanded - outerWidth(caption) : expanded;
      if (caption) caption.hidden = wasHidden;
      return { name, expanded, collapsed };
    });
    const box = this.chAutostart.el.offsetWidth;
    items.push({ name: 'chAutostart', expanded: box, collapsed: box });
    this.breakpoints.splice(0, Number.POSITIVE_INFINITY, ...breakpointsOf(items, headerGap));
  }

  /**
   * Sets each collapsible caption, not just those to hide, so captions return when the window
   * grows.
   */
  collapseHeaderItems(): void {
    const hidden = collapsedAt(this.breakpoints, this.getChild('.macros-header')!.clientWidth);
    for (const name of this.collapsibleHeaderItems) {
      const caption = this.captionOf(name);
      if (caption) caption.hidden = hidden.includes(name);
    }
  }

  /**
   * Swaps in a shorter title when the long one overflows. The title is reached from the list, as
   * the first child of the element before it, so the markup of the constructor must keep that
   * order.
   */
  updateCustomFunctionLabel(): void {
    const title = this.getChild('.list-functions')?.previousElementSibling?.firstElementChild as HTMLElement | null;
    if (title && title.scrollWidth > title.clientWidth) title.textContent = t.textFunctions;
  }

  // The items

  private async fill(script: string | undefined): Promise<void> {
    const { api, listFunctions } = this;
    // Functions come in the same shape as macros, under macrosArray. The getter is sure to exist
    // here, since listFunctions is made just when it does.
    listFunctions?.store.reset(parseMacros(api.kwe_getCustomFunctions!()).macrosArray.map((one) => ({ ...one })));
    await this.setListMacros(script);
  }

  /** The document's macros, and a new one of a given script. */
  async setListMacros(script?: string): Promise<void> {
    const { macrosArray, current } = parseMacros(this.api.pluginMethod_GetMacros());
    const modules = importModules(
      await this.api.pluginMethod_GetVBAMacros(),
      macrosArray.map(({ name }) => name),
    );
    // It may be closed again by now.
    if (!this.$window) return;
    // Modules follow the document's own macros, so current still points at the right one. They get
    // ids here and do not start by themselves.
    const items = [...macrosArray, ...modules.map((one) => ({ ...one, guid: createGuid(), autostart: false }))];
    this.listMacros.store.reset(items.map((item) => ({ ...item, currentPos: firstPlace })));
    // An empty script counts as given and makes an empty macro; undefined falls back to newMacro
    // through the default parameter.
    if (items.length === 0 || script !== undefined) this.onCreateMacros(script);
    else this.listMacros.selectRecord(this.listMacros.store.models.at(current));
  }

  /**
   * _state changes before the editor does. setValue dispatches a selection, which fires 'change',
   * and that handler writes into selectedItem; in the other order the new text would overwrite the
   * record being left.
   */
  selectItem(record: ItemRecord, type: ItemType): void {
    const { _state } = this;
    const currentPos = (record.get('currentPos') as CodePosition | undefined) ?? firstPlace;
    Object.assign(_state, { selectedItem: { record, type }, currentValue: textOf(record, 'value'), currentPos });
    this.codeEditor.setValue(_state.currentValue, currentPos);
    this.codeEditor.revealPositionInCenter();
    this.chAutostart.setValue(record.get('autostart') === true, true);
    for (const control of this.getChild('.macros-header')!.querySelectorAll<HTMLElement>('.macro-only'))
      control.hidden = type !== ItemTypes.Macros;
    (type === ItemTypes.Macros ? this.listFunctions : this.listMacros)?.deselectAll(true);
    this.say('');
    this.setDisableButtons(false);
  }

  private setDisableButtons(isDisabled: boolean): void {
    for (const button of Object.values(this.buttons)) button.setDisabled(isDisabled);
    this.chAutostart.setDisabled(isDisabled);
  }

  /**
   * Selecting the new record leads through 'item:select' to selectItem, so callers need not touch
   * the editor. The store is expected to put new records at the end. No caller passes a guid, so a
   * copy gets its own.
   */
  private add(list: ListView, item: Record<string, unknown>): void {
    list.store.add({ guid: createGuid(), ...item });
    list.selectRecord(list.store.models.at(-1));
    list.scrollToRecord(list.getSelectedRec());
  }

  /**
   * Looks for the English word and the translated one, as a document may hold names of both kinds.
   * With 'Macro 2' and 'Macro7x' in the list the number is 8, which gives 'Macro 8' in English.
   */
  private nameOfNew(list: ListView, english: string, word: string): string {
    const names = list.store.models.map((record) => textOf(record, 'name'));
    return `${word} ${nextNumber(names, [english, word])}`;
  }

  onCreateMacros(value = newMacro): void {
    const name = this.nameOfNew(this.listMacros, 'Macro', t.textMacro);
    this.add(this.listMacros, { name, value, autostart: false, currentPos: { row: 3, column: 5 } });
  }

  onCreateFunction(): void {
    const list = this.listFunctions!;
    const name = this.nameOfNew(list, 'Custom function', t.textCustomFunction);
    this.add(list, { name, value: newFunction, currentPos: { row: 10, column: 3 } });
  }

  private get selected(): { record: ItemRecord; list: ListView } | null {
    const item = this._state.selectedItem;
    return (
      item && { record: item.record, list: item.type === ItemTypes.Macros ? this.listMacros : this.listFunctions! }
    );
  }

  /**
   * The text comes from the record, which holds the latest typing. The place is not copied, so the
   * copy opens at firstPlace.
   */
  onCopyItem(): void {
    const { selected } = this;
    if (!selected) return;
    const { value, autostart } = selected.record.attributes;
    this.add(selected.list, { name: `${textOf(selected.record, 'name')}_copy`, value, autostart });
  }

  onRenameItem(): void {
    const record = this.selected?.record;
    if (!record) return;
    const [width, height] = [300, 90];
    const frame = getBoundingClientRect(this.$window!);
    const dialog = new TextInputDialog({
      value: textOf(record, 'name'),
      width,
      height,
      inputConfig: { allowBlank: false, validation: (text: string) => text.trim() !== '' || '' },
      handler: (result, name) => {
        if (result === 'ok') record.set('name', name.trim());
      },
    });
    dialog.show(frame.left + (frame.width - width) / 2, frame.top + (frame.height - height) / 2);
  }

  /**
   * After the removal the old index holds the following item. For the last one it is lowered: of
   * three items, deleting index 2 gives min(2, 1) = 1. When the list becomes empty the other list
   * is not tried; the editor takes no text and the buttons stay disabled until an item is
   * selected.
   */
  onDeleteItem(): void {
    const { selected } = this;
    if (!selected) return;
    const { store } = selected.list;
    const index = store.indexOf(selected.record);
    store.remove(selected.record);
    const next = store.at(Math.min(index, store.length - 1));
    if (next) {
      selected.list.selectRecord(next);
      return;
    }
    // Cleared before setValue, whose 'change' event would otherwise write the empty text into the
    // deleted record.
    this._state.selectedItem = null;
    this.codeEditor.setValue('', { row: 0, column: 0 }, true);
    this.say('');
    this.setDisableButtons(true);
  }

  // Running

  private say(text: string, isError = false): void {
    const { output } = this;
    output.hidden = text === '';
    output.textContent = text;
    output.classList.toggle('is-error', isError);
    output.scrollTop = output.scrollHeight;
  }

  private async run(hasConsole: boolean): Promise<void> {
    const { api } = this;
    this.say(t.textRunning);
    this.setDisableButtons(true);
    // The page stands still while a script runs: what is said must be seen before.
    await new Promise<void>(onPainted);
    try {
      const { error, line, output, refusals = [] } = await api.runScript(this._state.currentValue);
      if (!this.$window) return;
      const told = hasConsole ? output : refusals;
      const message = error && line ? t.textLine.replace('{0}', String(line)).replace('{1}', error) : error;
      this.say([...told, message ?? t.textDone].join('\n'), error !== undefined);
      if (line) this.codeEditor.showLine(line);
    } catch (error) {
      // The interpreter may not have come.
      if (this.$window) this.say(error instanceof Error ? error.message : String(error), true);
    } finally {
      // finally also runs after the early return above, hence another look at the window.
      if (this.$window) this.setDisableButtons(false);
    }
  }

  /** What the dialog leaves to the document. */
  private _handleInput(result: string): void {
    // Told first, and of a cancel too. The return that follows is what drops the edits, as they
    // live in the records alone.
    this.onClosed?.(this, result);
    if (result !== 'ok') return;
    const { api, listMacros, listFunctions } = this;
    const fields = (record: ItemRecord) => ({ guid: textOf(record, 'guid'), name: textOf(record, 'name') });
    // Fields are picked by name, so what serves the dialog, such as currentPos and selected, stays
    // out of the saved text.
    const macrosArray = listMacros.store.models.map((record) => ({
      ...fields(record),
      autostart: record.get('autostart') === true,
      value: textOf(record, 'value'),
    }));
    const current = listMacros.store.models.findIndex((record) => record.get('selected') === true);
    api.macros.SetData(JSON.stringify({ macrosArray, current }));
    if (!listFunctions) return;
    const functions = listFunctions.store.models.map((record) => ({
      ...fields(record),
      value: textOf(record, 'value'),
    }));
    // Functions are saved under macrosArray too, because fill() reads them back with parseMacros.
    api.SetCustomFunctions?.(JSON.stringify({ macrosArray: functions }));
  }

  override close(suppressevent?: unknown): void {
    super.close(suppressevent);
    NotificationCenter.trigger('edit:complete', this);
  }
}

Common.Views.MacrosDialog = MacrosDialog;
