/*
 * Builds a settings panel with a button for the layout of a diagram and one for each entry of
 * `itemCommands`. `form` leaves a placeholder for each button, and `createDelayedControls` finds
 * it again by the same class name, so both have to build that name alike. Clicks go to the engine
 * through `changeItems` and `changeDiagramLayout`, and `disableControls` asks the engine which
 * commands are possible now.
 */
import type { ItemCommand } from '#pravik/common/smartart/model/items.ts';
import type { Button } from '../../component/Button.ts';
import { html, type Markup } from '../../core/markup.ts';
import { DrawingPanel } from '../settings/DrawingPanel.ts';
import { changeDiagramLayout, changeItems, itemCommands } from './itemCommands.ts';
import { diagramTexts } from './texts.ts';

/** Changes the items of a diagram, around the one with the cursor. */
export class DiagramSettings extends DrawingPanel {
  /**
   * Empty until `createDelayedControls` has run; before that, `disableControls` has no button here
   * to change.
   */
  readonly #commands = new Map<ItemCommand, Button>();

  constructor() {
    super('DiagramSettings', diagramTexts.textDiagram);
  }

  protected form(): Markup {
    return html`<div class="setting-group"><div class="setting"><span class="diagram-layout"></span></div>${itemCommands.map(([command]) => html`<div class="setting"><span class="diagram-${command}"></span></div>`)}</div>`;
  }

  protected createDelayedControls(): void {
    this.button('diagram-layout', { cls: 'dlg-btn', caption: diagramTexts.textLayout }).on('click', () => {
      if (this.api) changeDiagramLayout(this.api);
    });
    for (const [command, caption] of itemCommands) {
      const button = this.button(`diagram-${command}`, { cls: 'dlg-btn', caption: diagramTexts[caption] });
      button.on('click', () => {
        if (this.api) changeItems(this.api, command);
        this.complete();
      });
      this.#commands.set(command, button);
    }
  }

  protected showProps(): void {}

  /** The cursor may have gone to another item, of which the settings of the diagram tell nothing. */
  override disableControls(isDisabled: boolean): void {
    super.disableControls(isDisabled);
    // Without an api the comparison yields undefined, which is not true, so the button is
    // disabled.
    for (const [command, button] of this.#commands)
      button.setDisabled(isDisabled || this.api?.kwe_canChangeSmartArt(command) !== true);
  }
}
