import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import type { TextEditorApi } from '../engine.ts';
import type { LeftMenu } from '../view/LeftMenu.ts';
import { NavigationPanel, type Outline } from '../view/NavigationPanel.ts';

/** The panel of headings in the left menu. */
export class Navigation extends Controller {
  api: TextEditorApi | null = null;
  panel!: NavigationPanel;

  private get leftMenu(): LeftMenu {
    return this.getApplication().getController('LeftMenu')!.leftMenu;
  }

  override onLaunch(): void {
    this.panel = new NavigationPanel();
    this.leftMenu.setOptionsPanel('navigation', this.panel);
    this.addListeners({
      LeftMenu: {
        'panel:show': (name: string) => this.follow(name === 'navigation'),
        'panel:hide': () => this.follow(false),
      },
      NavigationPanel: {
        'outline:select': (index: number) => {
          this.api?.logicDocument?.DocumentOutline.GoTo(index);
          this.leftMenu.uncoverDocument();
          NotificationCenter.trigger('edit:complete', this.leftMenu);
        },
        'outline:close': () => this.leftMenu.closeMenu(),
      },
      Toolbar: { 'panel:navigation': () => this.leftMenu.showMenu('navigation') },
    });
  }

  setApi(api: TextEditorApi): this {
    this.api = api;
    api.kwe_registerCallback('kwe_onDocumentOutlineUpdate', (outline: Outline) => this.panel.fill(outline));
    api.kwe_registerCallback('kwe_onDocumentOutlineCurrentPosition', (index: number | null) =>
      this.panel.selectItem(index),
    );
    return this;
  }

  /** The engine keeps the headings only while somebody sees them. */
  private follow(isShown: boolean): void {
    if (isShown) this.api?.kwe_ShowDocumentOutline();
    else this.api?.kwe_HideDocumentOutline();
  }
}
