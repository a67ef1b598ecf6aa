/*
 * Keeps the document's versions and their change sets in a tree store and answers questions about
 * them. Loading the module registers the class in Common.Collections.
 */
import { TreeViewStore } from '../component/lists/TreeView.ts';
import type { ItemRecord } from '../component/stores.ts';
import { Common } from '../core/namespaces.ts';
import { HistoryVersion, type HistoryVersionAttributes } from '../model/HistoryVersion.ts';

declare module '../core/namespaces.ts' {
  interface CommonCollections {
    HistoryVersions: typeof HistoryVersions;
  }
}

/** The versions of the document, each with its change sets below it. */
export class HistoryVersions extends TreeViewStore {
  /**
   * Plain records become HistoryVersion models before the tree store gets them; finished models
   * pass through as the same objects. Without items the store is reset to an empty list.
   */
  override reset(
    items: readonly (HistoryVersion | Partial<HistoryVersionAttributes>)[] = [],
    options?: Parameters<TreeViewStore['reset']>[1],
  ): void {
    super.reset(
      items.map((item) => (item instanceof HistoryVersion ? item : new HistoryVersion(item))),
      options,
    );
  }

  findRevision(revision: number): ItemRecord | undefined {
    return this.findWhere({ revision });
  }
  findRevisions(revision: number): ItemRecord[] {
    return this.where({ revision });
  }
  hasChanges(): boolean {
    return this.models.some((record) => record.get('hasParent'));
  }
  /**
   * A record without sub-items doesn't count, whatever its isExpanded says.
   */
  hasCollapsed(): boolean {
    return this.models.some((record) => record.get('hasSubItems') && !record.get('isExpanded'));
  }
}

Common.Collections.HistoryVersions = HistoryVersions;
