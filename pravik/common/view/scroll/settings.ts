/** How a scroll bar looks and steps. Lengths are view pixels unless they say otherwise; colours are hexadecimal. */
export interface ScrollSettings {
  isVerticalScroll: boolean;
  isHorizontalScroll: boolean;
  showArrows: boolean;
  /** A thin bar. */
  slimScroll: boolean;
  arrowSizeW: number;
  arrowSizeH: number;
  /** The length of an arrow button along the bar, in device pixels. Without it the buttons are square. */
  arrowDim: number;
  /** What is seen of the content, and how long the content is, in content units. */
  screenW: number;
  screenH: number;
  contentW: number;
  contentH: number;
  /** How far the bar goes past the end of the content. */
  overscrollW: number;
  overscrollH: number;
  /** One step, in content units. */
  vscrollStep: number;
  hscrollStep: number;
  /** Milliseconds before a held arrow repeats, and between its steps. */
  initialDelay: number;
  arrowRepeatFreq: number;
  /** Steps for a notch of the wheel. */
  wheelScrollLines: number;
  /** The shortest thumb. */
  scrollerMinLength: number;
  backgroundColor: string;
  scrollerColor: string;
  scrollerHoverColor: string;
  scrollerActiveColor: string;
  borderColor: string;
  piperColor: string;
  piperActiveColor: string;
  arrowColor: string;
  arrowActiveColor: string;
  fadeInFadeOutDelay: number;
}

export const defaultScrollSettings: Readonly<ScrollSettings> = {
  isVerticalScroll: true,
  isHorizontalScroll: false,
  showArrows: true,
  slimScroll: false,
  arrowSizeW: 13,
  arrowSizeH: 13,
  arrowDim: 13,
  screenW: 0,
  screenH: 0,
  contentW: 0,
  contentH: 0,
  overscrollW: 0,
  overscrollH: 0,
  vscrollStep: 10,
  hscrollStep: 10,
  initialDelay: 300,
  arrowRepeatFreq: 50,
  wheelScrollLines: 1,
  scrollerMinLength: 34,
  backgroundColor: '#F4F4F4',
  scrollerColor: '#FFFFFF',
  scrollerHoverColor: '#E9E9E9',
  scrollerActiveColor: '#ADADAD',
  borderColor: '#CBCBCB',
  piperColor: '#C0C0C0',
  piperActiveColor: '#F7F7F7',
  arrowColor: '#ADADAD',
  arrowActiveColor: '#444444',
  fadeInFadeOutDelay: 20,
};

export const ArrowType = { NONE: 0, ARROW_TOP: 1, ARROW_BOTTOM: 2, ARROW_LEFT: 3, ARROW_RIGHT: 4 } as const;
export type ArrowType = (typeof ArrowType)[keyof typeof ArrowType];

export const AnimationType = { NONE: 0, SCROLL_HOVER: 1, SCROLL_ACTIVE: 2, ARROW_HOVER: 3 } as const;
export type AnimationType = (typeof AnimationType)[keyof typeof AnimationType];
