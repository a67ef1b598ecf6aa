import { Collection } from '../core/Collection.ts';
import { Model } from '../core/Model.ts';
import { getId } from './BaseView.ts';

/** An entry of a list or a gallery: what the controls read, and whatever else its maker puts there. */
export interface ItemAttributes {
  /** Also the id of the entry's element. */
  id: string;
  selected?: boolean;
  tip?: string;
  [field: string]: unknown;
}

export class DataViewModel extends Model<ItemAttributes> {
  override defaults(): Partial<ItemAttributes> {
    return { id: getId(), selected: false, allowSelected: true, disabled: false };
  }
}

export type ItemRecord = DataViewModel;

interface FetchOptions {
  success?: (store: DataViewStore) => void;
  error?: (store: DataViewStore) => void;
}

export class DataViewStore extends Collection<ItemAttributes, DataViewModel> {
  /** Where `fetch` finds the entries, as a JSON list. */
  url = '';

  constructor(items: readonly (DataViewModel | Partial<ItemAttributes>)[] = []) {
    super(items, { model: DataViewModel });
  }

  find(test: (record: DataViewModel) => boolean): DataViewModel | undefined {
    return this.models.find(test);
  }

  each(visit: (record: DataViewModel, index: number) => void): void {
    this.models.forEach(visit);
  }

  async fetch({ success, error }: FetchOptions = {}): Promise<void> {
    try {
      const response = await fetch(this.url);
      const items: unknown = response.ok ? await response.json() : undefined;
      if (!Array.isArray(items)) throw new Error(`${this.url} holds no list.`);
      this.reset(items);
    } catch {
      error?.(this);
      return;
    }
    success?.(this);
  }
}

export interface GroupAttributes {
  id: string;
  headername?: string;
  caption?: string;
  /** The group shares its line with the one before it. */
  inline?: boolean;
  [field: string]: unknown;
}

export class DataViewGroupModel extends Model<GroupAttributes> {
  override defaults(): Partial<GroupAttributes> {
    return { id: getId(), inline: false };
  }
}

export class DataViewGroupStore extends Collection<GroupAttributes, DataViewGroupModel> {
  constructor(items: readonly (DataViewGroupModel | Partial<GroupAttributes>)[] = []) {
    super(items, { model: DataViewGroupModel });
  }
}
