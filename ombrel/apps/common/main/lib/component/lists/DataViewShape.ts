import { localStorage } from '../../core/localStorage.ts';
import { html, type Markup } from '../../core/markup.ts';
import { texts } from '../../util/Locale.ts';
import { DataViewStore, type ItemAttributes, type ItemRecord } from '../stores.ts';
import { DataViewSimple, type DataViewSimpleOptions } from './DataViewSimple.ts';

const recentCount = 12;

const shapeTexts = texts('Common.UI.DataViewShape', { textRecentlyUsed: 'Recently used' });

/** A group of shapes, as the application keeps them. */
export interface ShapeGroupRecord {
  get(name: 'groupName'): string | null;
  get(name: 'groupStore'): Iterable<{ attributes: object }> | null;
}

export interface DataViewShapeOptions extends DataViewSimpleOptions {
  groups: Iterable<ShapeGroupRecord>;
}

interface RecentShape {
  data: { shapeType: unknown };
  tip?: string;
  allowSelected?: boolean;
  selected: false;
  groupName?: string;
}

interface Group {
  name: string;
  groupStore: DataViewStore;
}

const typeOf = (data: unknown): unknown => (data as { shapeType?: unknown } | undefined)?.shapeType;

/**
 * Picks a shape from the editor's groups. The first group holds those used last, also in earlier sessions; "recents:new"
 * tells that it shows others.
 */
export class DataViewShape extends DataViewSimple<DataViewShapeOptions> {
  readonly groups: Group[];
  readonly appPrefix = localStorage.getPrefix();
  /** Nothing while the stored list may be newer. */
  recentShapes: RecentShape[] | undefined;

  constructor(options: DataViewShapeOptions) {
    super(options);
    const groups = [...options.groups].map((group): Group => {
      const name = group.get('groupName') ?? '';
      const items = [...(group.get('groupStore') ?? [])].map(({ attributes }) => ({ groupName: name, ...attributes }));
      return { name, groupStore: new DataViewStore(items) };
    });
    this.groups = [{ name: shapeTexts.textRecentlyUsed, groupStore: new DataViewStore() }, ...groups];
    this.readRecents();
    if (options.el && new.target === DataViewShape) this.render();
  }

  private get recentKey(): string {
    return `${this.appPrefix}recent-shapes`;
  }

  private loadRecents(): RecentShape[] {
    try {
      const stored: unknown = JSON.parse(localStorage.getItem(this.recentKey) ?? '[]');
      return Array.isArray(stored) ? stored.filter((entry) => typeOf(entry?.data)).slice(0, recentCount) : [];
    } catch {
      // Not a list of ours: the next choice replaces it.
      return [];
    }
  }

  private readRecents(): void {
    this.recentShapes = this.loadRecents();
    const items = this.recentShapes.map(
      ({ data, ...entry }): Partial<ItemAttributes> => ({ ...entry, data: { shapeType: typeOf(data) } }),
    );
    this.groups[0]!.groupStore = new DataViewStore(items);
    this.joinStores();
  }

  /** The view's store runs through all groups. */
  private joinStores(): void {
    this.store = new DataViewStore(this.groups.flatMap(({ groupStore }) => groupStore.models));
  }

  private groupItems({ groupStore }: Group): Markup {
    return html`${groupStore.models.map((record, index) => this.itemMarkup(record, index))}`;
  }

  override onResetItems(): void {
    this.dropEntries();
    if (!this.rendered) return;
    const blocks = this.groups.map((group, index) => {
      const isEmpty = group.groupStore.length === 0;
      return html`<div class="grouped-data margin ${isEmpty && 'hidden'}"><div class="group-description">${group.name}</div><div class="group-items-container ${index === 0 && 'recent-items'}">${this.groupItems(group)}</div></div>`;
    });
    this.innerEl.innerHTML = html`${blocks}`.text;
    this.makeScroller();
    if (!this.options.parentMenu) this.onAfterShowMenu();
  }

  override onAfterShowMenu(): void {
    this.updateRecents();
    super.onAfterShowMenu();
  }

  /** Shapes are commands: none stays chosen, and those used last are seen first. */
  override showLastSelected(): void {
    this.deselectAll();
    this.innerEl.scrollTop = 0;
  }

  protected override activate(index: number, event: Event): void {
    super.activate(index, event);
    this.addRecentItem(this.store.at(index));
  }

  /** Puts a shape in front of the stored list, unless it is there already. */
  addRecentItem(record: ItemRecord | undefined): void {
    if (!record) return;
    const recents = this.recentShapes ?? this.loadRecents();
    const { data, tip, allowSelected, groupName } = record.attributes;
    if (recents.some((entry) => typeOf(entry.data) === typeOf(data))) return;
    const entry = { data, tip, allowSelected, selected: false, groupName };
    localStorage.setItem(this.recentKey, JSON.stringify([entry, ...recents.slice(0, recentCount - 1)]));
    this.recentShapes = undefined;
  }

  /** Shows the stored list when it is another than the one that is shown. */
  updateRecents(): void {
    const stored = this.loadRecents();
    const shown = this.recentShapes;
    if (stored.length === 0 || (shown && stored.every(({ tip }, index) => shown[index] && shown[index].tip === tip)))
      return;
    this.dropEntries();
    this.readRecents();
    const container = this.el.querySelector('.recent-items');
    if (!container) return;
    container.innerHTML = this.groupItems(this.groups[0]!).text;
    container.parentElement!.classList.remove('hidden');
    this.trigger('recents:new');
  }
}
