import type { Removable } from '#pravik/cell/api/removableApi.ts';
import { group, line, panel } from '../../../../../common/main/app/view/toolbar/panels.ts';
import type { Menu } from '../../../../../common/main/lib/component/menus/Menu.ts';
import type { Markup } from '../../../../../common/main/lib/core/markup.ts';
import type { Api } from '../../engine.ts';

/** Whether the sheet has something for a command that takes away. */
export const has = (what: Removable) => (api: Api) => api.kwe_has(what);
/** A sheet that is one chart has none, and takes nothing else. */
export const hasCells = (api: Api): boolean => !api.view.sheet?.isChart;

export interface MenuCommand {
  readonly caption: string;
  readonly isChecked?: boolean;
  /** Whether there is something for it to do. */
  isOffered?(api: Api): boolean;
  /** It goes on with what is being typed into a cell. */
  readonly isForTyping?: boolean;
  run(api: Api): void;
}

/** A button of the ribbon, and what it does. */
export interface Command {
  readonly icon: string;
  readonly hint: string;
  /** Buttons with a caption are large. */
  readonly caption?: string;
  /** One that stays pressed hears how it is then. */
  run?(api: Api, isPressed: boolean): void;
  /** Whether the button is pressed now. */
  isOn?(api: Api): boolean;
  /** Whether there is something for it to do. */
  isOffered?(api: Api): boolean;
  /** It goes on with what is being typed into a cell. */
  readonly isForTyping?: boolean;
  /** Who may only comment uses it, too. */
  readonly isForComments?: boolean;
  /** What keeps it from being used, beside those that lock all. */
  readonly lock?: readonly string[];
  readonly menu?: readonly MenuCommand[];
  /** A menu that is another one each time it is opened. */
  menuFor?(api: Api): readonly MenuCommand[];
  /** A menu of its own kind: a gallery. */
  makeMenu?(getApi: () => Api | null, run: (command: (api: Api) => void) => void): Menu;
}

/** A tab of the ribbon whose buttons are commands of the engine, each for itself. */
export interface RibbonTab {
  readonly action: string;
  readonly caption: string;
  readonly dataHintTitle: string;
  /** Where it isn't always there. */
  isShown?(api: Api): boolean;
  /** The names of the buttons: groups with one row or two. */
  readonly groups: readonly (readonly string[])[];
  readonly commands: Readonly<Record<string, Command>>;
}

export const panelOf = ({ action, groups }: RibbonTab): Markup =>
  panel(
    action,
    groups.flatMap((rows, index) => (index > 0 ? [line, group(...rows)] : [group(...rows)])),
  );
