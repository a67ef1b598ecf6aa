/** The colours of the editor's own marks around and over a page. The interface's theme sets them. */
export const GlobalSkin = {
  Type: 'light',
  RulerOutline: '#CBCBCB',
  /** Where text stands on a ruler, its margins, and what is drawn there. */
  RulerLight: '#FFFFFF',
  RulerDark: '#D7DAE0',
  RulerMark: '#555B66',
  ContentControlsHover: '#D8DADC',
  /** Around the pages, and the pages' edges. */
  BackgroundColor: '#EEEEEE',
  PageOutline: '#C0C0C0',
  /** The scroll bars, by the names of their settings. */
  ScrollBar: {
    backgroundColor: '#F4F4F4',
    scrollerColor: '#FFFFFF',
    scrollerHoverColor: '#E9E9E9',
    scrollerActiveColor: '#ADADAD',
    borderColor: '#CBCBCB',
    piperColor: '#C0C0C0',
    arrowColor: '#ADADAD',
  },
};
