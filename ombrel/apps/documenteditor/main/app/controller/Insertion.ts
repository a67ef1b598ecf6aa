/*
 * Fills the ribbon with what can be inserted: pictures, charts, diagrams, links, equations,
 * symbols and page numbers. `onLaunch` builds buttons and shortcuts whose handlers look up `api`
 * when used, and `setApi` connects the engine's callbacks. Most insertions pass through `run`,
 * which checks for view mode, puts away a drawing tool and completes the toolbar. Links and
 * symbols open a window first, so they check for themselves and call the engine from its callback.
 * Equation types go the other way: the engine sends them, they are kept, and the menu reads them.
 */
import { hdrftr_Footer, hdrftr_Header } from '#pravik/common/base/codes/binary/documentProperties.ts';
import { align_Center, align_Left, align_Right } from '#pravik/common/base/codes/textFormatting.ts';
import type { MathTypes } from '#pravik/word/math/equationTemplates.ts';
import { addEquationCommands, applyEquationForm } from '../../../../common/main/app/view/equationCommands.ts';
import { makeEquationMenu } from '../../../../common/main/app/view/toolbar/equationMenu.ts';
import { toolbarTexts as t } from '../../../../common/main/app/view/toolbar/texts.ts';
import type { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { answerPlaceholders } from '../../../../common/main/lib/controller/placeholderButtons.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { Gateway } from '../../../../common/main/lib/core/Gateway.ts';
import { insertDiagram } from '../../../../common/main/lib/view/diagrams/itemCommands.ts';
import { diagramTexts } from '../../../../common/main/lib/view/diagrams/texts.ts';
import { makeChartMenu } from '../../../../common/main/lib/view/settings/chartMenu.ts';
import { makePictureMenu } from '../../../../common/main/lib/view/settings/pictureMenu.ts';
import { showSymbols } from '../../../../common/main/lib/view/symbols/showSymbols.ts';
import type { TextEditorApi } from '../engine.ts';
import { HyperlinkSettingsDialog } from '../view/HyperlinkSettingsDialog.ts';
import type { Toolbar } from '../view/Toolbar.ts';

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    Insertion: Insertion;
  }
}

/** The places of page numbers, in the order of their menu; the last is the cursor's. */
const numberPlaces = [
  ...[hdrftr_Header, hdrftr_Footer].flatMap((place) =>
    [align_Left, align_Center, align_Right].map((align) => [place, align] as const),
  ),
  [-1, align_Left] as const,
];
const large = 'btn-toolbar x-huge icon-top';

/** Pictures, links, page numbers and equations come into the text. */
export class Insertion extends Controller {
  api: TextEditorApi | null = null;
  toolbar!: Toolbar;
  /** The last description of the equations that there are to begin with. */
  private _equationTemp: { get_Data(): readonly MathTypes[] } | null = null;

  override onLaunch(): void {
    this.toolbar = this.getApplication().getController('Toolbar')!.toolbar;
    const { toolbar } = this;
    const { buttons, btnPageNumber } = toolbar;
    const pictures = makePictureMenu({
      kind: 'add',
      fromFile: () => this.run((api) => api.kwe_addImage()),
      // The menu passes addresses as separate arguments; the engine gets them as one array.
      fromAddress: (...addresses) => this.run((api) => api.AddImageUrl(addresses)),
      complete: () => toolbar.complete(),
    });
    toolbar.addButton('image', 'btn-insertimage', t.tipImage, { cls: large, caption: t.capImage, menu: pictures });
    toolbar.addButton('chart', 'btn-insertchart', t.tipChart, {
      cls: large,
      caption: t.capChart,
      menu: makeChartMenu(
        () => this.api,
        (type) => this.run((api) => api.kwe_insertChart(type)),
      ),
    });
    toolbar
      .addButton('diagram', 'btn-diagram', diagramTexts.tipDiagram, { cls: large, caption: diagramTexts.textDiagram })
      .on('click', () => this.run(insertDiagram));
    buttons.link.on('click', () => this.openLink());
    const equations = makeEquationMenu({
      // Asked for through a function, so the menu gets the latest types the engine has sent, and
      // an empty list before the first.
      getTypes: () => this._equationTemp?.get_Data() ?? [],
      draw: (types, show) => void this.api?.kwe_drawEquations(types, show),
      onChosen: (type) => this.run((api) => api.kwe_AddMath(type)),
    });
    addEquationCommands(
      equations,
      () => this.api,
      (command) => this.run(command),
    );
    const look = { cls: large, caption: t.capEquation, split: true, menu: equations };
    // The button is split: its main part adds an equation without a type, while the menu passes
    // the type chosen.
    toolbar
      .addButton('equation', 'btn-insertequation', t.tipEquation, look)
      .on('click', () => this.run((api) => api.kwe_AddMath()));
    toolbar
      .addButton('symbol', 'btn-symbol', t.tipSymbol, { cls: large, caption: t.capSymbol })
      .on('click', () => this.openSymbols());
    const menu = btnPageNumber.menu as Menu;
    // Lines are left out so that positions agree with `numberPlaces`. Index 0 is the header on the
    // left, 4 the footer in the centre and 6 the cursor; a line in between would shift what
    // follows it.
    const places = menu.items.filter(({ caption }) => caption !== '--');
    menu.on('item:click', (_menu: Menu, item: MenuItem) => {
      // An item that isn't among the places gives index -1 and so no place, and nothing is
      // inserted.
      const place = numberPlaces[places.indexOf(item)];
      if (place) this.run((api) => api.put_PageNum(...place));
    });
    // Shortcuts reach the same commands as the buttons without passing through them, so a locked
    // button doesn't stop them; the commands have to check for themselves.
    const shortcuts = this.getApplication().getController('Common.Controllers.Shortcuts');
    shortcuts?.onAction('InsertHyperlink', () => this.openLink());
    shortcuts?.onAction('InsertEquation', () => this.run((api) => api.kwe_AddMath()));
    shortcuts?.onAction('InsertPageNumber', () => this.run((api) => api.put_PageNum(-1, align_Left)));
  }

  setApi(api: TextEditorApi): this {
    this.api = api;
    // These two get the api directly and are set up once per call of `setApi`, before the
    // callbacks below.
    applyEquationForm(api);
    answerPlaceholders(api);
    api.kwe_registerCallback('kwe_onFilePathRequested', (answer: (path?: string) => void) => this.askForFile(answer));
    api.kwe_registerCallback('kwe_onSelectedElements', () => this.showPossible(api));
    // The description is only stored; the equation menu picks it up through `getTypes`.
    api.kwe_registerCallback('kwe_onMathTypes', (equation: typeof this._equationTemp) => this.onApiMathTypes(equation));
    return this;
  }

  /** What the place of the cursor cannot take is off. */
  private showPossible(api: TextEditorApi): void {
    // Runs at every selection event, since whether a link or break fits depends on where the
    // cursor is. Both kinds of break share one answer from the engine.
    this.toolbar.lockToolbar('link', !api.can_AddHyperlink());
    for (const name of ['pagebreak', 'columnbreak']) this.toolbar.lockToolbar(name, !api.kwe_canAddBreak());
  }

  onApiMathTypes(equation: typeof this._equationTemp): void {
    this._equationTemp = equation;
  }

  private run(command: (api: TextEditorApi) => void): void {
    const { api } = this;
    // The tool is put away only if the command will really run; in view mode the engine is left
    // alone.
    if (api && !api.isViewMode) {
      // A shape that was begun is not drawn on.
      api.kwe_setDrawingTool(null);
      command(api);
    }
    this.toolbar.complete();
  }

  private openSymbols(): void {
    const { api } = this;
    if (!api || api.isViewMode) return;
    // The font at the cursor is handed to the symbol window. It is undefined if the engine has no
    // text properties or no font family to name.
    const font = api.get_TextProps()?.get_TextPr().get_FontFamily()?.get_Name();
    // Each chosen symbol goes straight to the engine, not through `run`, so the toolbar isn't
    // completed from here.
    void showSymbols({ api, font, special: true, insert: (...symbol) => api.kwe_insertSymbol(...symbol) });
  }

  /** The page around the editor lets the person choose a file for a link. */
  private askForFile(answer: (path?: string) => void): void {
    const purpose = 'link';
    const onFile = (file?: { c?: string; url?: string }): void => {
      // The event is shared by requests for different purposes. A file marked with another purpose
      // is passed over and the listener stays; one marked "link" is taken. An event without a file
      // counts as an answer too, and passes on undefined.
      if (file && file.c !== purpose) return;
      // Removed before answering, so one request is answered once and a later file can't reach an
      // old callback.
      Gateway.off('setrequesteddocument', onFile);
      answer(file?.url);
    };
    // Listening starts before the request goes out, so even an immediate answer is caught.
    Gateway.on('setrequesteddocument', onFile);
    Gateway.requestSelectDocument(purpose);
  }

  /** Changes the link at the cursor, or makes one of the selected text. */
  openLink(): void {
    const { api } = this;
    // The link button is locked where no link fits, but the shortcut comes here directly, so the
    // engine is asked again.
    if (!api || api.isViewMode || !api.can_AddHyperlink()) return;
    const settings = api.getHyperlinkSettings();
    // Decided before the dialog opens: null means that there is no link at the cursor yet, so the
    // result is added; otherwise the existing link is changed.
    const isNew = settings.get_InternalHyperlink() === null;
    new HyperlinkSettingsDialog(api, settings, (changed) =>
      isNew ? api.add_Hyperlink(changed) : api.change_Hyperlink(changed),
    ).show();
  }
}
