import type { CPlugin } from '#pravik/common/plugins/CPlugin.ts';
import type { Button } from '../component/Button.ts';
import { Model } from '../core/Model.ts';
import { Common } from '../core/namespaces.ts';
import { uniqueId } from '../core/uniqueId.ts';

declare module '../core/namespaces.ts' {
  interface CommonModels {
    Plugin: typeof Plugin;
  }
}

export interface PluginAttributes {
  id: string;
  guid: string;
  name: string;
  baseUrl: string;
  /** As the engine knows it. */
  pluginObj: CPlugin | null;
  visible: boolean;
  /** The side at which its panel stands. */
  menu: 'left' | 'right';
  button: Button | null;
  isRunning: boolean;
}

/** A plug-in in the list of the editor. */
export class Plugin extends Model<PluginAttributes> {
  override defaults(): PluginAttributes {
    const name = { name: '', baseUrl: '', pluginObj: null, visible: true, menu: 'left', button: null } as const;
    return { id: uniqueId('plugin'), guid: uniqueId('guid'), ...name, isRunning: false };
  }
}
Common.Models.Plugin = Plugin;
