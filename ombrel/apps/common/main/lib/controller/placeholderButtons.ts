/*
 * Answers a click on the button of an empty placeholder. Pictures, diagrams and media are started
 * at once, while tables and charts first open a menu at the clicked point, and what is chosen
 * there goes to the engine. Each such click builds a new menu, and `edit:complete` follows when
 * that menu has hidden.
 */
import { PlaceholderButtonType as Type } from '#pravik/common/base/codes/placeholderButtons.ts';
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import type { Menu } from '../component/menus/Menu.ts';
import type { FrameApi } from '../core/engine.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { insertDiagram } from '../view/diagrams/itemCommands.ts';
import { makeChartMenu } from '../view/settings/chartMenu.ts';
import { makeTableMenu } from '../view/settings/tableMenu.ts';

interface Point {
  readonly x: number;
  readonly y: number;
}
type Engine = FrameApi & Pick<kwe_docs_api, 'kwe_addImage'>;
type TextEngine = Engine &
  Pick<kwe_docs_api, 'put_Table' | 'kwe_canInsertChart' | 'kwe_insertChart'> &
  // Slides alone play something.
  Partial<Pick<kwe_slides_api, 'kwe_addMedia'>>;

/** Inserts what the buttons of empty placeholders offer. Only texts and slides have tables and charts among them. */
export function answerPlaceholders(api: Engine): void {
  // The cast changes only the type, not the object. The methods for tables and charts are called
  // without a check, so an engine that lacks them must not send these two types. `kwe_addMedia`
  // alone may be missing: then the click does nothing.
  const engine = api as TextEngine;
  const show = (menu: Menu, { x, y }: Point): void => {
    menu.on('hide:after', () => NotificationCenter.trigger('edit:complete', menu));
    // The click that asked for a menu would close it.
    setTimeout(() => menu.showAt(x, y));
  };
  api.kwe_registerCallback('kwe_onPlaceholderClick', (type: number, point: Point) => {
    if (type === Type.Image) api.kwe_addImage();
    else if (type === Type.SmartArt) insertDiagram(api);
    else if (type === Type.Video || type === Type.Audio) engine.kwe_addMedia?.(type === Type.Video);
    else if (type === Type.Table) {
      const menu = makeTableMenu((columns, rows) => engine.put_Table(columns, rows));
      show(menu, point);
    } else if (type === Type.Chart) {
      const menu = makeChartMenu(
        () => engine,
        (kind) => engine.kwe_insertChart(kind),
      );
      show(menu, point);
    }
  });
}
