import { html, type Markup } from '../../core/markup.ts';
import { DrawingPanel } from '../settings/DrawingPanel.ts';
import { changeDiagramLayout, changeItems, itemCommands } from './itemCommands.ts';
import { diagramTexts } from './texts.ts';

/** Changes the items of a diagram, around the one with the cursor. */
export class DiagramSettings extends DrawingPanel {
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
    for (const [command, caption] of itemCommands)
      this.button(`diagram-${command}`, { cls: 'dlg-btn', caption: diagramTexts[caption] }).on('click', () => {
        if (this.api) changeItems(this.api, command);
        this.complete();
      });
  }

  protected showProps(): void {}
}
