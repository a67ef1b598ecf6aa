/*
 * Keeps plug-ins in a collection that starts empty, finds them by guid and tells whether there is
 * one to show. Loading the module registers the class in Common.Collections.
 */
import { Collection } from '../core/Collection.ts';
import { Common } from '../core/namespaces.ts';
import { Plugin, type PluginAttributes } from '../model/Plugin.ts';

declare module '../core/namespaces.ts' {
  interface CommonCollections {
    Plugins: typeof Plugins;
  }
}

/** The plug-ins that people can start here. */
export class Plugins extends Collection<PluginAttributes, Plugin> {
  constructor() {
    super([], { model: Plugin });
  }

  /**
   * False for an empty collection too.
   */
  hasVisible(): boolean {
    return this.models.some((plugin) => plugin.get('visible'));
  }
  byGuid(guid: string): Plugin | undefined {
    return this.findWhere({ guid });
  }
}
Common.Collections.Plugins = Plugins;
