import { c_oKweTypeSelectElement } from '#pravik/common/base/codes/editorNotices.ts';
import { MobileTouchContextMenuType, type ViewBox } from '#pravik/common/view/touch/types.ts';
import { setup } from '../../../../common/main/app/setup.ts';
import { openParagraphSettings } from '../../../../common/main/app/view/paragraph/openParagraphSettings.ts';
import type { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import { MenuManager } from '../../../../common/main/lib/component/menus/MenuManager.ts';
import type { SimpleItem } from '../../../../common/main/lib/component/menus/MenuSimple.ts';
import { quietNotice } from '../../../../common/main/lib/component/quietNotice.ts';
import { followEmbeddedContent } from '../../../../common/main/lib/controller/embeddedContent.ts';
import { type ObjectMenu, objectMenus } from '../../../../common/main/lib/controller/frameParts.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { openLink } from '../../../../common/main/lib/util/openLink.ts';
import type { TextEditorApi } from '../engine.ts';
import { openTableSettings } from '../view/advanced/openTableSettings.ts';
import { DocumentHolder as DocumentHolderView, menuTexts, type SpellObject } from '../view/DocumentHolder.ts';
import { type BarAction, SelectionBar } from '../view/SelectionBar.ts';
import { SplitCellsDialog } from '../view/SplitCellsDialog.ts';
import { openListSettings } from './openListSettings.ts';
import { placeCommand } from './placeCommands.ts';

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    DocumentHolder: DocumentHolder;
  }
}

const t = texts('DE.Controllers.DocumentHolder', {
  textNoCopy: 'Nothing could be copied: the document or the page around it does not allow that.',
  textNoPaste: 'The browser lets nobody paste from a menu. Please press Ctrl+V, or use Paste of the keyboard.',
});

/** A turn of the wheel is over when it has rested for so long. */
const wheelRestMs = 100;
/** Menus keep so far from the edge of the window, in pixels. */
const menuGap = 8;
/** Suggestions for a misspelled word that the bar has room for. */
const mostVariants = 3;
const variantPrefix = 'word:';

/** Commands of the menus that the engine knows by the same names. */
const engineCommands = [
  'addRowAbove',
  'addRowBelow',
  'addColumnLeft',
  'addColumnRight',
  'remRow',
  'remColumn',
  'remTable',
  'selectRow',
  'selectColumn',
  'selectCell',
  'selectTable',
  'MergeCells',
  'SplitTable',
  'remove_Hyperlink',
] as const;
/** What only a text takes that can be changed. */
const textCommands = ['link', 'paragraph', 'list'];

type EngineCommand = (typeof engineCommands)[number];

/** The area of the document: its menus, the wheel that zooms, and links that are followed. */
export class DocumentHolder extends Controller {
  api: TextEditorApi | null = null;
  documentHolder!: DocumentHolderView;
  selectionBar!: SelectionBar;
  _isScrolling = false;
  _ctrlPressedAtScrollStart = false;
  _scrollEndTimeout: ReturnType<typeof setTimeout> | undefined;
  _handleZoomWheel = false;
  _preventClick = false;
  /** What the bar was shown for last. */
  private shownBar: [MobileTouchContextMenuType, ViewBox] | null = null;
  /** What the selection leaves to the clipboard. Slides don't tell: there everything can be chosen. */
  private readonly clipboard = { copy: true, cut: true };
  /** The menus by what is selected: the first that fits opens. Those of texts and tables come last. */
  private readonly menus: ObjectMenu[] = [];

  override onLaunch(): void {
    const viewport = this.getApplication().getController('Viewport')!;
    this.documentHolder = new DocumentHolderView(viewport.boxSdk);
    this.selectionBar = new SelectionBar(viewport.boxSdk, (name) => this.onBarCommand(name));
    this.addListeners({
      DocumentHolder: {
        command: (name: string) => this.onCommand(name),
        language: ({ code }: SimpleItem) => {
          this.api?.put_TextPrLang(Number(code));
          this.complete();
        },
        editcomplete: () => this.complete(),
      },
      Toolbar: {
        'paragraph:settings': () => this.openParagraphSettings(),
        'list:settings': (type: number) => this.openListSettings(type),
        clipboard: (name: string) => this.onCommand(name),
      },
    });
    objectMenus.follow((entry) => this.menus.push(entry));
    this.onAfterRender(this.documentHolder);
    NotificationCenter.on('script:loaded', () => void this.fillLanguages());
  }

  private async fillLanguages(): Promise<void> {
    // A table that did not come is asked for again.
    const module = await import('../../../../common/main/lib/util/LanguageInfo.ts').catch(() => null);
    if (!module) return;
    this.documentHolder.setLanguages(
      module.LanguageInfo.getTextLanguages().map(({ value, displayValue, displayValueEn, langName }) => ({
        value: langName,
        displayValue,
        displayValueEn,
        code: value,
      })),
    );
  }

  setApi(api: TextEditorApi): this {
    this.api = api;
    this.documentHolder.api = api;
    api.kwe_registerCallback('kwe_onHyperlinkClick', openLink);
    followEmbeddedContent(api, this.documentHolder.cmpEl);
    const say = (text: string) => () => quietNotice(text, this.getApplication().getController('Viewport')!.boxSdk);
    api.kwe_registerCallback('kwe_onPasteUnavailable', say(t.textNoPaste));
    api.kwe_registerCallback('kwe_onCopyDisabled', say(t.textNoCopy));
    api.kwe_registerCallback('kwe_onCanCopyCut', (copy: boolean, cut: boolean) => {
      Object.assign(this.clipboard, { copy, cut });
    });
    api.kwe_registerCallback('kwe_onSpellCheckVariantsFound', () => this.onSpellCheckVariantsFound());
    api.kwe_registerCallback(
      'kwe_onShowPopMenu',
      (_x: number, _y: number, mode: MobileTouchContextMenuType, box: ViewBox) => this.showBar(mode, box),
    );
    return this;
  }

  private complete(): void {
    NotificationCenter.trigger('edit:complete', this.documentHolder);
  }

  onAfterRender(ct: DocumentHolderView): void {
    const { cmpEl } = ct;
    const onCanvas = (event: Event): HTMLCanvasElement | null =>
      event.target instanceof HTMLCanvasElement ? event.target : null;
    cmpEl.addEventListener('contextmenu', (event) => {
      event.preventDefault();
      event.stopPropagation();
      // A finger has its own menu, which the engine asks for.
      if ((event as PointerEvent).pointerType !== 'touch') this.showPopupMenu(event.clientX, event.clientY);
    });
    cmpEl.addEventListener('click', (event) => {
      const canvas = onCanvas(event);
      if (!canvas) return;
      if (this._preventClick) {
        this._preventClick = false;
        event.stopPropagation();
      } else if (!canvas.hasAttribute('qv_no_focused')) {
        const { api } = this;
        if (!api) return;
        // A phone's keyboard is for text alone: not for a box or a picture that was tapped, nor for a dot of the pen.
        const { logicDocument: text } = api;
        const isText = api.canEnterText() && !text?.press.isAnswered && !text?.IsSelectionUse();
        api.kwe_enableKeyEvents(true, (isText && !api.isInkDrawerOn()) || !api.isMobileVersion);
      }
    });
    // The bar goes when somebody types, scrolls, drags or presses anything else.
    for (const name of ['pointerdown', 'wheel', 'keydown', 'beforeinput', 'compositionstart'])
      document.addEventListener(
        name,
        ({ target }) => {
          if (this.selectionBar.el.contains(target as Node)) return;
          this.selectionBar.hide();
          // Nor does one come that was on its way.
          this.api?.WordControl?.MobileTouchManager?.clearContextMenuTimer();
        },
        { capture: true, passive: true },
      );
    // It stands beside what is selected, wherever the keyboard leaves that.
    window.addEventListener('resize', () => {
      if (this.selectionBar.isShown) this.api?.WordControl.MobileTouchManager.SendShowContextMenu();
    });
    const hideMenus = (event: Event): void => {
      if (onCanvas(event) || this.api?.WordControl.isOnPages(event)) MenuManager.hideAll();
    };
    cmpEl.addEventListener('mousedown', hideMenus);
    cmpEl.addEventListener('touchstart', hideMenus, { passive: true });
    // Before the engine's own view, which would scroll.
    for (const target of [cmpEl, document])
      target.addEventListener('wheel', (event) => this.handleDocumentWheel(event as WheelEvent), {
        capture: target === cmpEl,
        passive: false,
      });
  }

  /** Ctrl counts from the start of a turn of the wheel: released on the way, it still zooms. */
  handleDocumentWheel(event: WheelEvent): void {
    const { api } = this;
    if (!api) return;
    if (!this._isScrolling) {
      this._isScrolling = true;
      this._ctrlPressedAtScrollStart = event.ctrlKey;
    }
    clearTimeout(this._scrollEndTimeout);
    this._scrollEndTimeout = setTimeout(() => {
      this._isScrolling = false;
    }, wheelRestMs);
    if (!this._ctrlPressedAtScrollStart || event.altKey) return;
    if (event.deltaY) {
      api.WordControl.zoomByWheel(event);
      this._handleZoomWheel = true;
    }
    event.preventDefault();
    event.stopPropagation();
  }

  // The bar for fingers

  /** Shows what can be done with what a finger has selected, or with the cursor. */
  showBar(mode: MobileTouchContextMenuType, box: ViewBox): void {
    const { api } = this;
    // The bar would cover a picture that fingers are cropping, or the points that they drag.
    const drawings = api?.getGraphicController();
    const isMarked = drawings?.getSelectedArray().some((drawing) => drawings.selection.isMarked(drawing));
    if (!api || api.endCrop || isMarked) return;
    this.shownBar = [mode, box];
    const isSelected = mode !== MobileTouchContextMenuType.Target;
    // The numbers of a list are no text that could go elsewhere.
    const isContent = isSelected && !api.logicDocument?.IsNumberingSelection();
    const isEditable = !api.isViewMode;
    const actions: (BarAction | false)[] = [
      ...(isEditable ? this.spellingActions() : []),
      api.getHyperlinkSettings().get_InternalHyperlink() !== null && { name: 'open', caption: menuTexts.textOpenLink },
      isContent && api.kwe_canCut() && { name: 'cut', caption: menuTexts.textCut },
      isContent && { name: 'copy', caption: menuTexts.textCopy },
      isEditable && { name: 'paste', caption: menuTexts.textPaste },
      isContent && this.canComment && { name: 'comment', caption: menuTexts.addCommentText },
      mode !== MobileTouchContextMenuType.Object && { name: 'selectall', caption: menuTexts.textSelectAll },
      isEditable && { name: 'more', caption: '…', label: menuTexts.textMore },
    ];
    MenuManager.hideAll();
    this.selectionBar.show(
      actions.filter((action) => action !== false),
      box,
      api.WordControl.visibleBox(),
    );
  }

  /** The editor has comments, and the person may write some. */
  private get canComment(): boolean {
    return this.getApplication().getController('Common.Controllers.Comments')?.mode.canComments === true;
  }

  private spellingActions(): BarAction[] {
    const found = this.misspelledWord();
    if (!found || found.get_Checked()) return [];
    return (found.get_Variants() ?? [])
      .slice(0, mostVariants)
      .map((word) => ({ name: variantPrefix + word, caption: word }));
  }

  private onBarCommand(name: string): void {
    const { api } = this;
    const { left, bottom } = this.selectionBar.el.getBoundingClientRect();
    if (!api) return;
    if (name === 'more') this.showPopupMenu(left, bottom, true);
    else if (name.startsWith(variantPrefix)) {
      api.kwe_replaceMisspelledWord(name.slice(variantPrefix.length), this.misspelledWord());
      this.complete();
    } else this.onCommand(name);
    // What is selected now wants a command, too.
    if (name === 'selectall') api.WordControl.MobileTouchManager.SendShowContextMenu();
  }

  // Menus

  private menuOfSelection(api: TextEditorApi): Menu {
    const selected = api.getSelectedElements().map((element) => element.get_ObjectType());
    for (const { kinds, menu } of this.menus) {
      const found = kinds.some((kind) => selected.includes(kind)) ? menu() : null;
      if (found) return found;
    }
    const { documentHolder: view } = this;
    view.createMenus();
    return selected.includes(c_oKweTypeSelectElement.Table) ? view.tableMenu! : view.textMenu!;
  }

  /** What is at the cursor decides on some items of the menus for texts. */
  private prepareTextMenu(api: TextEditorApi, menu: Menu, isSheet: boolean): void {
    const { documentHolder: view } = this;
    // The press that opens the menu can have changed the selection, of which the editor tells a frame later.
    if (api.logicDocument?.IsDocumentEditor()) api.logicDocument.Document_UpdateCopyCutState();
    const { copy, cut } = this.clipboard;
    const can = { copy, cut: cut && api.kwe_canCut(), MergeCells: api.CheckBeforeMergeCells() };
    for (const [name, isPossible] of Object.entries(can))
      menu.items.find(({ value }) => value === name)?.setDisabled(!isPossible);
    // What the pages of a PDF file say stays as it is.
    const canFormat = api.kwe_canFormatText();
    // Some controls and protected documents let nobody change their text.
    view._currentParaObjDisabled = !api.canEnterText();
    // On a slide, they are for whole tables, too.
    const isClosed = view._currentParaObjDisabled && api.logicDocument?.IsDocumentEditor() === true;
    for (const item of menu.items) {
      if (item !== view.langParaMenu && item !== view.langTableMenu && !textCommands.includes(String(item.value)))
        continue;
      item.setVisible(canFormat);
      item.setDisabled(isClosed);
    }
    // The frame of a table on a slide holds no other one.
    view.menuSplitTable.setVisible(setup.savedFormat === 'docx');
    view.menuSplitTable.setDisabled(!api.kwe_canSplitTable());
    view.menuFormula.setVisible(setup.savedFormat === 'docx');
    const [list, isInField] = [api.kwe_getListPlace(), api.kwe_GetFieldInstruction() !== null];
    const isInFrame = api.kwe_GetFrameProps() !== null;
    const { CC: current } = api.kwe_getCurrentControl() ?? {};
    const control = current ? { canRemove: current.CanBeDeleted() } : null;
    for (const items of view.placeItems) items.update(list, isInField, isInFrame, control, api.kwe_GetNoteKind());
    // Behind the first line below the clipboard: what concerns the spelling comes and goes before that.
    const paste = menu.items.findIndex(({ value }) => value === 'paste');
    view.addEquationMenu(menu, menu.items.findIndex(({ caption }, at) => at > paste && caption === '--') + 1);
    view.menuWordCount.setVisible(isSheet);
    view.showSpelling(this.misspelledWord());
    view.showLanguage(api.get_TextProps()?.get_TextPr().get_Lang());
    for (const item of view.menuAddComment) item.setVisible(this.canComment);
    view.menuHyperlinkRemove.setVisible(api.getHyperlinkSettings().get_InternalHyperlink() !== null);
  }

  /** Opens the menu that fits what is at the cursor: at a point of the page, or for a finger as a sheet from below. */
  showPopupMenu(x: number, y: number, isSheet = false): void {
    const { api, documentHolder: view } = this;
    if (!api) return;
    const menu = api.isViewMode ? view.readingMenu(this.canComment) : this.menuOfSelection(api);
    if (menu === view.textMenu || menu === view.tableMenu) this.prepareTextMenu(api, menu, isSheet);
    menu.items.find(({ value }) => value === 'open')?.setVisible(api.kwe_canFollowLink());
    NotificationCenter.trigger('contextmenu:open', menu, api);
    MenuManager.hideAll();
    menu.el.classList.toggle('menu-sheet', isSheet);
    menu.showAt(x, y);
    // Low on the page a menu stands higher, rather than with little of it in sight.
    const { scrollHeight } = menu.menuRoot;
    const top = Math.max(menuGap, innerHeight - scrollHeight - menuGap);
    if (y > top && !isSheet) menu.showAt(x, top);
    this.onSpellCheckVariantsFound();
  }

  private misspelledWord(): SpellObject | null {
    const found = this.api
      ?.getSelectedElements(true)
      .find((selected) => selected.get_ObjectType() === c_oKweTypeSelectElement.SpellCheck);
    return (found?.get_ObjectValue() as SpellObject | undefined) ?? null;
  }

  /** The suggestions for a word can come while its menu is open already. */
  onSpellCheckVariantsFound(): void {
    const { documentHolder: view } = this;
    const isMenuOpen = view.textMenu?.isVisible() || view.tableMenu?.isVisible();
    const found = isMenuOpen || this.selectionBar.isShown ? this.misspelledWord() : null;
    if (!found) return;
    // The word may have been read only now.
    if (isMenuOpen && !view._currentSpellObj) view.showSpelling(found);
    view._currentSpellObj = found;
    if (found.get_Checked() || !found.get_Variants()) return;
    view.addWordVariants();
    if (view.textMenu?.isVisible()) view.textMenu.alignPosition();
    if (this.selectionBar.isShown && this.shownBar) this.showBar(...this.shownBar);
  }

  private onCommand(name: string): void {
    const { api } = this;
    if (!api) return;
    if (name === 'paragraph') {
      this.openParagraphSettings();
      return;
    }
    if (name === 'list') {
      this.openListSettings();
      return;
    }
    if (name === 'link') {
      this.getApplication().getController('Insertion')?.openLink();
      return;
    }
    if (name === 'tablesettings') {
      this.documentHolder.fireEvent('settings', ['table']);
      return;
    }
    if (name === 'tableadvanced') {
      void openTableSettings(api);
      return;
    }
    if (name === 'split') {
      new SplitCellsDialog(api).show();
      return;
    }
    if (name === 'comment') {
      NotificationCenter.trigger('comment:new');
      return;
    }
    if (name === 'words') {
      this.documentHolder.fireEvent('words:click');
      return;
    }
    const ofPlace = placeCommand(name);
    if (ofPlace) {
      ofPlace(api);
      this.complete();
      return;
    }
    const command = engineCommands.find((one): one is EngineCommand => one === name);
    if (command) api[command]();
    else if (name.startsWith('spell:')) this.acceptWord(name);
    else if (name === 'open') api.kwe_followCurrentLink();
    else if (name === 'selectall') api.logicDocument?.SelectAll();
    else this.useClipboard(name);
    this.complete();
  }

  private acceptWord(name: string): void {
    const { _currentSpellObj: word } = this.documentHolder;
    if (name === 'spell:add') this.api?.kwe_addToDictionary(word);
    else this.api?.kwe_ignoreMisspelledWord(word, name === 'spell:ignoreall');
  }

  private useClipboard(name: string): void {
    const { api } = this;
    if (name === 'cut') api?.Cut();
    else if (name === 'copy') api?.Copy();
    else if (name === 'paste') api?.Paste();
  }

  private openListSettings(type?: number): void {
    if (this.api && !this.api.isViewMode) void openListSettings(this.api, type);
  }

  openParagraphSettings(): void {
    const document = this.api?.logicDocument;
    if (this.api && document?.getSelectedParagraphs().length)
      void openParagraphSettings(this.api, !document.IsDocumentEditor());
  }
}
