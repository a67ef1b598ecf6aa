/** The colours of the editor's own marks around and over a page. The interface's theme sets them. */
export const GlobalSkin = {
  Type: 'light',
  RulerOutline: '#CBCBCB',
  ContentControlsHover: '#D8DADC',
};
