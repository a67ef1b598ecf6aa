/*
 * Holds the data from which the toolbar's controls are made, and turns button entries into
 * component options. A name from toolbarButtons goes to buttonOptions, which looks up its texts,
 * has ribbonButton build the common options and then settles the locks. Other large or small
 * buttons can call ribbonButton directly. The lists of borders, sizes, spacings and colours are
 * plain choices that no function here reads.
 */
import type { ButtonOptions } from '../../../lib/component/Button.ts';
import { toolbarTexts as t } from './texts.ts';

/**
 * Limits hints and captions to keys of the toolbar texts, so a misspelt key in the table below
 * fails to compile.
 */
type Hint = keyof typeof t;

/** The plain buttons of the toolbar: their icons, hints and what makes each different. */
export const toolbarButtons = {
  cut: { icon: 'btn-cut', hint: 'tipCut' },
  copy: { icon: 'btn-copy', hint: 'tipCopy' },
  paste: { icon: 'btn-paste', hint: 'tipPaste' },
  copystyle: { icon: 'btn-copystyle', hint: 'tipCopyStyle', enableToggle: true },
  clearstyle: { icon: 'btn-clearstyle', hint: 'tipClearStyle' },
  incfont: { icon: 'btn-incfont', hint: 'tipIncFont' },
  decfont: { icon: 'btn-decfont', hint: 'tipDecFont' },
  bold: { icon: 'btn-bold', hint: 'tipBold', enableToggle: true },
  italic: { icon: 'btn-italic', hint: 'tipItalic', enableToggle: true },
  underline: { icon: 'btn-underline', hint: 'tipUnderline', enableToggle: true },
  strikeout: { icon: 'btn-strikeout', hint: 'tipStrikeout', enableToggle: true },
  superscript: { icon: 'btn-superscript', hint: 'tipSuperscript', enableToggle: true },
  subscript: { icon: 'btn-subscript', hint: 'tipSubscript', enableToggle: true },
  decoffset: { icon: 'btn-decoffset', hint: 'tipDecOffset' },
  incoffset: { icon: 'btn-incoffset', hint: 'tipIncOffset' },
  alignleft: { icon: 'btn-align-left', hint: 'tipAlignLeft', enableToggle: true },
  aligncenter: { icon: 'btn-align-center', hint: 'tipAlignCenter', enableToggle: true },
  alignright: { icon: 'btn-align-right', hint: 'tipAlignRight', enableToggle: true },
  alignjust: { icon: 'btn-align-just', hint: 'tipAlignJust', enableToggle: true },
  marks: { icon: 'btn-paragraph', hint: 'tipMarks', enableToggle: true },
  find: { icon: 'btn-menu-search', hint: 'tipFind' },
  replace: { icon: 'btn-replace', hint: 'tipReplace' },
  pagebreak: { icon: 'btn-pagebreak', hint: 'tipPageBreak', caption: 'capPageBreak' },
  columnbreak: { icon: 'btn-columns-two', hint: 'tipColumnBreak', caption: 'capColumnBreak' },
  link: { icon: 'btn-inserthyperlink', hint: 'tipLink', caption: 'capLink' },
  spelling: { icon: 'btn-ic-docspell', hint: 'tipSpelling', caption: 'capSpelling', enableToggle: true },
  wordcount: { icon: 'btn-word-count', hint: 'tipWordCount', caption: 'capWordCount' },
  navigation: { icon: 'btn-menu-navigation', hint: 'tipNavigation', caption: 'capNavigation' },
  zoomin: { icon: 'btn-zoomup', hint: 'capZoomIn', caption: 'capZoomIn' },
  zoomout: { icon: 'btn-zoomdown', hint: 'capZoomOut', caption: 'capZoomOut' },
  darkpages: { icon: 'btn-night', hint: 'tipDarkPages', caption: 'capDarkPages', enableToggle: true },
  fitpage: { icon: 'btn-ic-zoomtopage', hint: 'capFitPage', caption: 'capFitPage' },
  fitwidth: { icon: 'btn-ic-zoomtowidth', hint: 'capFitWidth', caption: 'capFitWidth' },
} as const satisfies Record<string, { icon: string; hint: Hint; caption?: Hint; enableToggle?: boolean }>;
/**
 * Derived from the table, so a new entry there is at once a valid name for the lists and for
 * buttonOptions.
 */
export type ToolbarButtonName = keyof typeof toolbarButtons;

/** Those that change nothing are there for whoever only reads, too. */
const looking: readonly ToolbarButtonName[] = [
  ...(['copy', 'find', 'wordcount', 'navigation'] as const),
  ...(['zoomin', 'zoomout', 'darkpages', 'fitpage', 'fitwidth'] as const),
];

/** Those that format text. */
export const formattingButtons: readonly ToolbarButtonName[] = [
  ...(['clearstyle', 'incfont', 'decfont', 'bold', 'italic', 'underline', 'strikeout'] as const),
  ...(['superscript', 'subscript', 'decoffset', 'incoffset'] as const),
  ...(['alignleft', 'aligncenter', 'alignright', 'alignjust'] as const),
];

/** Each also has a cause of its own to be off, called as the button. */
export function buttonOptions(name: ToolbarButtonName): ButtonOptions {
  // What remains in more differs by entry: it may hold a caption key, enableToggle, both or
  // neither. That is why the next lines test with "in" before they use either.
  const { icon, hint, ...more } = toolbarButtons[name];
  // The caption is a key and has to be looked up, like the hint. For pagebreak it is the text of
  // capPageBreak, which makes the button large; cut has no caption, gets an empty string and stays
  // small.
  const caption = 'caption' in more ? t[more.caption] : '';
  // Only the presence of enableToggle counts, not its value. Leave it out of an entry whose button
  // should not stay pressed.
  const options = ribbonButton(icon, t[hint], caption, 'enableToggle' in more);
  // Replaces the locks from ribbonButton. For copy, which is in looking, the list becomes empty,
  // so the button also works for readers. For bold it becomes viewMode, docLockView, noText and
  // bold, where the last is the button's own cause. A new button that changes nothing must
  // therefore be added to looking, or it is locked in view mode. The assertion holds because
  // ribbonButton always sets lock.
  return { ...options, lock: looking.includes(name) ? [] : [...options.lock!, 'noText', name] };
}

/** Large buttons have a caption. */
export function ribbonButton(icon: string, hint: string, caption = '', enableToggle = false): ButtonOptions {
  // A caption decides two things: the large classes with the icon on top, and whether the options
  // have a caption at all. Spreading an empty string or false adds no key, so a small button
  // without toggle has neither caption nor enableToggle. The locks here cover viewing only; a
  // direct caller that needs noText has to add it.
  return {
    cls: caption ? 'btn-toolbar x-huge icon-top' : 'btn-toolbar',
    iconCls: `toolbar__icon ${icon}`,
    hint,
    lock: ['viewMode', 'docLockView'],
    dataHint: '1',
    dataHintDirection: 'bottom',
    ...(caption && { caption }),
    ...(enableToggle && { enableToggle }),
  };
}

/** The sides that get a border: left, right, top, bottom, and between. */
export const borderKinds = [
  ['lrtbm', 'btn-border-all', 'textBordersAll'],
  ['lrtb', 'btn-border-out', 'textBordersOut'],
  ['t', 'btn-border-top', 'textBorderTop'],
  ['b', 'btn-border-bottom', 'textBorderBottom'],
  ['l', 'btn-border-left', 'textBorderLeft'],
  ['r', 'btn-border-right', 'textBorderRight'],
  ['', 'btn-border-no', 'textBordersNone'],
] as const;

/** Font sizes to choose from, in points. */
export const fontSizes = [8, 9, 10, 10.5, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 36, 48, 72, 96];
/** Line spacings to choose from, in lines. */
export const lineSpacings = [1, 1.15, 1.5, 2, 2.5, 3];

/** The colours of a marker. */
export const markerColors = [
  'FFFF00',
  '00FF00',
  '00FFFF',
  'FF00FF',
  '0000FF',
  'FF0000',
  '00008B',
  '008B8B',
  '006400',
  '800080',
  '8B0000',
  '808000',
  'FFFFFF',
  'D3D3D3',
  'A9A9A9',
  '000000',
];
