import { html, type Markup } from '../../../lib/core/markup.ts';

/** A place for a control, found again by its name. */
const slot = (name: string): Markup => html`<span class="btn-slot" data-slot="${name}"></span>`;

/** A group of controls in one row or two. */
export const group = (...rows: string[]): Markup =>
  html`<div class="group">${rows.map((row) => html`<div class="elset">${row.split(' ').map(slot)}</div>`)}</div>`;

export const line = html`<div class="separator long"></div>`;

const field = (name: string, label: string): Markup =>
  html`<label class="toolbar-field"><span>${label}</span>${slot(name)}</label>`;

const fields = (...rows: [string, string][]): Markup =>
  html`<div class="group">${rows.map(([name, label]) => html`<div class="elset">${field(name, label)}</div>`)}</div>`;

export const panel = (tab: string, content: readonly Markup[]): Markup =>
  html`<section class="panel" data-tab="${tab}" role="tabpanel" aria-labelledby="${tab}">${content}</section>`;

/** Texts have more: the groups for changes and for comments. */
export const reviewPanel = (...more: readonly string[]): Markup =>
  panel('review', [group('spelling wordcount'), ...more.flatMap((slots) => [line, group(slots)])]);

/** What the texts and the slides both take. */
export const insertedThings: readonly Markup[] = [
  group('table image chart diagram textbox shape textart'),
  line,
  group('link'),
];

/** People draw by hand on pages and on slides. */
export const drawPanel = (): Markup =>
  panel('draw', [group('drawselect'), line, group('drawpen drawpen2 drawmarker draweraser'), line, group('drawsize')]);

/** Every kind of document takes its colours and fonts from a theme. */
export const themeGroup = group('themecolors themefonts');

/** What only texts that run from page to page have a use for. */
export const ofPages: readonly string[] = [
  ...['marks', 'shade', 'borders', 'multilevels', 'styles', 'indentleft', 'indentright', 'spacebefore', 'spaceafter'],
  ...['pagebreak', 'columnbreak', 'pagenumber', 'pagemargins', 'pageorient', 'pagesize', 'columns'],
  ...['navigation', 'darkpages', 'fitpage'],
];

/** Where everything stands, tab by tab. */
export const toolbarPanels = (labels: Readonly<Record<string, string>>): Markup =>
  html`${[
    panel('home', [
      group('cut copy paste', 'copystyle clearstyle print'),
      line,
      group(
        'fontname fontsize incfont decfont',
        'bold italic underline strikeout superscript subscript changecase highlight fontcolor',
      ),
      line,
      group(
        'markers numbering multilevels decoffset incoffset linespace',
        'alignleft aligncenter alignright alignjust shade borders marks',
      ),
      line,
      html`<div class="group flex styles-group"><div class="elset">${slot('styles')}</div></div>`,
      line,
      group('find', 'replace'),
    ]),
    panel('ins', [
      ...insertedThings,
      line,
      group('pagebreak columnbreak pagenumber'),
      line,
      group('equation symbol dropcap datetime'),
    ]),
    drawPanel(),
    panel('layout', [
      group('pagemargins pageorient pagesize columns'),
      line,
      group('breaks headers background linenumbers hyphenation'),
      line,
      themeGroup,
      line,
      fields(['indentleft', labels['textIndentLeft']!], ['indentright', labels['textIndentRight']!]),
      fields(['spacebefore', labels['textSpaceBefore']!], ['spaceafter', labels['textSpaceAfter']!]),
      line,
      group('arrange'),
    ]),
    panel('references', [
      group('contents'),
      line,
      group('notes'),
      line,
      group('bookmark crossreference field'),
      line,
      group('mailmerge'),
    ]),
    reviewPanel(
      'trackchanges prevchange nextchange acceptchange rejectchange reviewview compare combine',
      'addcomment allcomments resolvecomments removecomments',
    ),
    panel('view', [
      group('reading navigation rulers'),
      line,
      group('zoomin zoomout fitpage fitwidth'),
      line,
      group('uitheme darkpages viewoptions'),
      line,
      group('macros recmacro pausemacro'),
    ]),
  ]}`;
