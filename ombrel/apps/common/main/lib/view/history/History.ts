/*
 * Builds the side panel that lists a document's versions and reports which one somebody wants
 * restored. The constructor makes just the empty section; render() fills it and creates the
 * buttons and the tree, so the control fields are undefined until then. The tree takes its entries
 * from the shared storeHistory and has row() draw them. A press on a row's restore button carries
 * the entry's id back to the store, and the record found there goes out with "history:restore".
 */
import type { HistoryVersions } from '../../collection/HistoryVersions.ts';
import { BaseView } from '../../component/BaseView.ts';
import { Button } from '../../component/Button.ts';
import { TreeView } from '../../component/lists/TreeView.ts';
import { Menu } from '../../component/menus/Menu.ts';
import type { ItemAttributes, ItemRecord } from '../../component/stores.ts';
import { element, html, type Markup } from '../../core/markup.ts';
import { Common } from '../../core/namespaces.ts';
import type { ViewOptions } from '../../core/View.ts';
import { texts } from '../../util/Locale.ts';

/**
 * Tells the type checker about the entry that the assignment at the end makes at run time. The two
 * belong together: with the declaration alone, code using Common.Views.History would compile and
 * find undefined.
 */
declare module '../../core/namespaces.ts' {
  interface CommonViews {
    History: typeof History;
  }
}

const t = texts('Common.Views.History', {
  textHistory: 'Version history',
  textBack: 'Back to the document',
  textShowAll: 'Show all changes',
  textHideAll: 'Hide the changes',
  textRestore: 'Restore',
  textVersion: 'Version {0}',
  textDeleted: 'Show deleted text',
  textEmpty: 'There are no earlier versions.',
  textWaiting: 'The list comes as soon as there is a connection.',
  tipOptions: 'Options',
});

interface HistoryOptions extends ViewOptions {
  storeHistory: HistoryVersions;
  /** Texts can show what was deleted on the way to a version. */
  canShowDeleted: boolean;
}

/** The versions of the document beside it: "history:restore" (the entry whose button was pressed). */
export class History extends BaseView<HistoryOptions> {
  readonly storeHistory: HistoryVersions;
  /**
   * Both captions for btnExpand can be read from the view, as render() puts just the first of them
   * on the button.
   */
  readonly textShowAll = t.textShowAll;
  readonly textHideAll = t.textHideAll;
  viewHistoryList!: TreeView;
  btnBackToDocument!: Button;
  btnExpand!: Button;
  buttonMenu!: Button;

  constructor(options: HistoryOptions) {
    super({ alias: 'Common.Views.History', ...options });
    this.storeHistory = options.storeHistory;
    this.setElement(element(html`<section class="history-panel" aria-label="${t.textHistory}"></section>`));
  }

  render(): this {
    this.setContent(html`
      <div class="panel-header"><h2>${t.textHistory}</h2><span class="history-options"></span></div>
      <div class="history-back"></div>
      <p class="history-waiting" role="status" hidden>${t.textWaiting}</p>
      <div class="history-list"></div>
      <div class="history-expand"></div>`);
    this.btnBackToDocument = new Button({
      parentEl: this.find('.history-back'),
      cls: 'btn-toolbar',
      iconCls: 'btn-arrow-left',
      caption: t.textBack,
      canFocused: true,
    });
    this.btnExpand = new Button({
      parentEl: this.find('.history-expand'),
      cls: 'btn-toolbar',
      caption: t.textShowAll,
      canFocused: true,
    });
    // Made even when canShowDeleted is false, and then merely invisible, so code that uses
    // buttonMenu needs no check for it after render().
    this.buttonMenu = new Button({
      parentEl: this.find('.history-options'),
      cls: 'btn-toolbar no-caret',
      iconCls: 'btn-more',
      hint: t.tipOptions,
      visible: this.options.canShowDeleted,
      menu: new Menu({
        menuAlign: 'tr-br',
        items: [{ caption: t.textDeleted, value: 'deleted', checkable: true }],
      }),
    });
    this.viewHistoryList = new TreeView({
      el: this.find('.history-list'),
      store: this.storeHistory,
      emptyText: t.textEmpty,
      ariaLabel: t.textHistory,
      itemTemplate: (attributes) => this.row(attributes),
    });
    // Listens in the capture phase, so a press on a restore button is seen before the elements
    // inside the list get it. Stopping it there also keeps it from bubbling listeners on the list.
    // Other clicks find no id, return early and go on as usual.
    this.viewHistoryList.el.addEventListener(
      'click',
      (event) => {
        const id = (event.target as Element).closest<HTMLElement>('.history-restore')?.dataset['entry'];
        const record = id && this.storeHistory.get(id);
        if (!record) return;
        event.stopPropagation();
        this.fireEvent('history:restore', [record]);
      },
      { capture: true },
    );
    // Comes last, so that listeners find the controls in place.
    this.fireEvent('render:after', [this]);
    return this;
  }

  /**
   * The data-entry attribute is what the click listener in render() reads, so it has to hold the
   * id under which the store knows the record.
   */
  private row(attributes: ItemAttributes): Markup {
    const { id, level, created, username, usercolor, version, hasSubItems, isExpanded, canRestore } = attributes;
    const caret = Boolean(hasSubItems) && html`<div class="tree-caret img-commonctrl ${!isExpanded && 'up'}"></div>`;
    const author = Boolean(username) && html`<span><i style="background:${usercolor}"></i>${username}</span>`;
    const restore =
      Boolean(canRestore) &&
      html`<button type="button" class="history-restore link" data-entry="${id}">${t.textRestore}</button>`;
    // A top-level entry without a date falls back to its number: version 7 reads "Version 7".
    // Nested entries show their date as it is.
    return html`${caret}<div class="history-entry">
      <b>${level ? created : created || t.textVersion.replace('{0}', String(version))}</b>
      ${author}${restore}</div>`;
  }

  /** Nobody knows yet which versions there are. */
  showWaiting(isWaiting: boolean): void {
    // Needs render() to have run, since both the message and the tree come from there. One is
    // hidden exactly while the other shows.
    this.find('.history-waiting')!.hidden = !isWaiting;
    this.viewHistoryList.el.hidden = isWaiting;
  }

  select(record: ItemRecord): void {
    this.viewHistoryList.selectRecord(record, true);
  }
}

Common.Views.History = History;
