/*
 * Gathers what can be put onto a sheet: tables, pivot tables, charts, drawings, controls, links
 * and symbols. Each command either calls the engine at once or opens a dialog that gets the
 * engine. Commands for slicers, timelines and the header are made by functions that other tabs
 * share, so a change there shows in each of them. The menus for sparklines and controls are built
 * from lists kept elsewhere, which decide what they offer and in which order.
 */
import { toolbarTexts } from '../../../../../common/main/app/view/toolbar/texts.ts';
import { chartData } from '../../../../../common/main/lib/util/chartData.ts';
import { texts } from '../../../../../common/main/lib/util/Locale.ts';
import { insertDiagram } from '../../../../../common/main/lib/view/diagrams/itemCommands.ts';
import { diagramTexts } from '../../../../../common/main/lib/view/diagrams/texts.ts';
import { makeChartMenu } from '../../../../../common/main/lib/view/settings/chartMenu.ts';
import { showSymbols } from '../../../../../common/main/lib/view/symbols/showSymbols.ts';
import { controlKinds, showControlDialog } from '../controlDialog.ts';
import { showLinkDialog } from '../linkDialog.ts';
import { showNewPivotDialog } from '../pivots/pivotDialogs.ts';
import { pivotTexts } from '../pivots/pivotTexts.ts';
import { slicerCommand, timelineCommand } from '../slicers/slicerCommands.ts';
import { showSparklineDialog } from '../sparklineDialog.ts';
import { showNewTableDialog } from '../tableDialog.ts';
import { headerCommand } from './layoutTab.ts';
import { hasCells, type RibbonTab } from './RibbonTab.ts';

const t = texts('SSE.Views.InsertTab', {
  capTable: 'Table',
  tipTable: 'Make cells a table',
  capChart: 'Chart',
  tipChart: 'Show the selected cells as a chart',
  capSparkline: 'Sparkline',
  tipSparkline: 'Show rows of numbers as small charts in cells',
  capControl: 'Control',
  tipControl: 'Put check boxes, lists and the like onto the sheet',
  capObject: 'Workbook',
  tipObject: 'Put a workbook of its own onto the sheet',
  capLink: 'Link',
  tipLink: 'Let the cell lead to an address or a place',
});

/**
 * Groups also name buttons that have no entry in commands, such as image, shape and equation, so a
 * name without an entry is no mistake by itself. The lists for sparklines and controls are read
 * when this function is called, not when their menus open.
 */
export const insertTab = (): RibbonTab => ({
  action: 'insert',
  caption: toolbarTexts.textTabInsert,
  dataHintTitle: 'I',
  isShown: hasCells,
  groups: [
    ['newtable newpivot newslicer newtimeline'],
    ['chart sparkline'],
    ['image shape textbox textart diagram'],
    ['arrange'],
    ['control newobject celllink insertheader'],
    ['equation symbol'],
  ],
  commands: {
    newtable: { icon: 'btn-inserttable', hint: t.tipTable, caption: t.capTable, run: showNewTableDialog },
    newpivot: {
      icon: 'btn-pivot',
      hint: pivotTexts.tipNew,
      caption: pivotTexts.textPivot,
      run: showNewPivotDialog,
    },
    newslicer: slicerCommand(),
    newtimeline: timelineCommand(),
    chart: {
      icon: 'btn-chart',
      hint: t.tipChart,
      caption: t.capChart,
      // The menu gets a way to ask for the engine instead of the engine itself. Choosing a type
      // hands run a small function, and run calls that with the engine, so the chart is inserted
      // the same way other commands are run.
      makeMenu: (getApi, run) => makeChartMenu(getApi, (type) => run((api) => api.kwe_insertChart(type))),
    },
    sparkline: {
      icon: 'btn-sparkline',
      hint: t.tipSparkline,
      caption: t.capSparkline,
      menu: chartData
        .getSparkData()
        .map(({ type, tip }) => ({ caption: tip, run: (api) => showSparklineDialog(api, type) })),
    },
    diagram: {
      icon: 'btn-diagram',
      hint: diagramTexts.tipDiagram,
      caption: diagramTexts.textDiagram,
      run: insertDiagram,
    },
    control: {
      icon: 'btn-checkbox',
      hint: t.tipControl,
      caption: t.capControl,
      menu: controlKinds().map(([kind, caption]) => ({ caption, run: (api) => showControlDialog(api, kind) })),
    },
    newobject: {
      icon: 'btn-inserttable',
      hint: t.tipObject,
      caption: t.capObject,
      // Asks the engine each time whether a workbook may be added, so the answer is not fixed when
      // the tab is made.
      isOffered: (api) => api.kwe_canAddOleTable(),
      run: (api) => void api.kwe_addOleTable(),
    },
    celllink: {
      icon: 'btn-inserthyperlink',
      hint: t.tipLink,
      caption: t.capLink,
      run: showLinkDialog,
      // Lights the button while the engine finds a link, though a click opens the dialog either
      // way.
      isOn: (api) => api.kwe_hasHyperlink(),
    },
    insertheader: headerCommand(),
    symbol: {
      icon: 'btn-symbol',
      hint: toolbarTexts.tipSymbol,
      caption: toolbarTexts.capSymbol,
      isForTyping: true,
      // The font and the kind of pointer are read at the click, so they fit the cell and the
      // device of that moment. Without cell information or a font name, font is undefined and the
      // dialog has to do without it.
      run: (api) =>
        void showSymbols({
          api,
          font: api.kwe_getCellInfo()?.xfs?.fontName,
          // A phone shows the keyboard with the cell.
          isSingle: matchMedia('(pointer: coarse)').matches,
          // Keeps the engine of this click: a symbol chosen later in the dialog goes to the same
          // one.
          insert: (symbol) => api.kwe_insertSymbol(symbol),
        }),
    },
  },
});
