/*
 * Joins the file menu with what can be done to the workbook as a whole. The owner adds `listeners`
 * to its own, passes the mode, and gives the api once the engine is there; choices in the menu
 * then become file actions or the download of a copy.
 */
import type { ViewListeners } from '../../../../common/main/lib/core/EventBus.ts';
import { downloadCopy, runFileAction } from '../../../../documenteditor/main/app/controller/fileCommands.ts';
import type { FileMode } from '../../../../documenteditor/main/app/controller/LeftMenu.ts';
import { FileMenu } from '../../../../documenteditor/main/app/view/FileMenu.ts';
import { SaveAsPanel } from '../../../../documenteditor/main/app/view/filePanels.ts';
import type { Api } from '../engine.ts';

/** What is done with the whole workbook: the file menu. */
export class Files {
  private api: Api | null = null;
  private readonly menu = new FileMenu();

  /** `close` asks before the workbook goes. */
  constructor(private readonly close: () => void) {
    this.menu.addPanel('saveas', new SaveAsPanel('xlsx'));
  }

  get listeners(): ViewListeners {
    return {
      FileMenu: {
        'item:click': (_menu: FileMenu, action: string, hasPanel: boolean) => {
          // Such an entry opens its panel inside the menu, so the menu has to stay.
          if (hasPanel) return;
          this.menu.hide();
          runFileAction(action, this.api, this.close);
        },
      },
      FileSaveAs: {
        'saveas:format': (format: number) => {
          this.menu.hide();
          downloadCopy(format, this.api);
        },
      },
      Toolbar: { 'file:open': () => this.menu.show(), 'tab:click': () => this.menu.hide() },
    };
  }

  setApi(api: Api): void {
    this.api = api;
    // The menu holds the api too, so both must change together.
    this.menu.api = api;
  }

  setMode(mode: FileMode): void {
    this.menu.setMode(mode);
  }
}
