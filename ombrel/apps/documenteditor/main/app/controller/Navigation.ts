/*
 * Joins the headings panel in the left menu to the outline that the engine keeps. The engine's
 * callbacks fill the panel and mark the current heading; clicks and commands in the panel go back
 * to the outline by the index of a heading. Showing or hiding the panel turns the engine's outline
 * on or off. After a jump or a command 'edit:complete' is sent, which lets the keys return to the
 * document.
 */
import type { LeftMenu } from '../../../../common/main/app/view/LeftMenu.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import type { TextEditorApi } from '../engine.ts';
import { NavigationPanel, type Outline, type OutlineCommand } from '../view/NavigationPanel.ts';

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
        'outline:command': (command: OutlineCommand, index: number) => this.run(command, index),
        'outline:close': () => this.leftMenu.closeMenu(),
      },
      Toolbar: { 'panel:navigation': () => this.leftMenu.showMenu('navigation') },
    });
  }

  setApi(api: TextEditorApi): this {
    this.api = api;
    // A function, because the answer can change while the document is open. Without a
    // `logicDocument` the comparison with `true` gives false, so nothing can be edited.
    this.panel.canEdit = () => !api.isViewMode && api.logicDocument?.CanEdit() === true;
    api.kwe_registerCallback('kwe_onDocumentOutlineUpdate', (outline: Outline) => this.panel.fill(outline));
    api.kwe_registerCallback('kwe_onDocumentOutlineCurrentPosition', (index: number | null) =>
      this.panel.selectItem(index),
    );
    return this;
  }

  private run(command: OutlineCommand, index: number): void {
    const outline = this.api?.logicDocument?.DocumentOutline;
    // Without an outline there is nothing to do, and no 'edit:complete' is sent either.
    if (!outline) return;
    if (command === 'promote') outline.Promote(index);
    else if (command === 'demote') outline.Demote(index);
    else if (command === 'select') outline.SelectContent(index);
    else if (command === 'sub') outline.InsertSubHeader(index);
    else outline.InsertHeader(index, command === 'before');
    // What was selected, or is to be written now, must be seen.
    if (command !== 'promote' && command !== 'demote') this.leftMenu.uncoverDocument();
    NotificationCenter.trigger('edit:complete', this.leftMenu);
  }

  /** The engine keeps the headings only while somebody sees them. */
  private follow(isShown: boolean): void {
    if (isShown) this.api?.kwe_ShowDocumentOutline();
    else this.api?.kwe_HideDocumentOutline();
  }
}
