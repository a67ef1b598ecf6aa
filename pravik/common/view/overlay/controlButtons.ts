/** The frame around a control with the cursor, and that around the one under the pointer. */
export const ContentControlTrack = { In: 0, Hover: 1 } as const;

/** The buttons of a frame. Those of plug-ins have ids of their own, which are texts. */
export const CCButtonType = { Name: 0, Toc: 1, Image: 2, Signature: 3, Combo: 4, Date: 5 } as const;
export type ControlButton = number | string;

/** Their pictures, as lines in a square of 20 by 20. */
export const controlIcons: Readonly<Record<number, string>> = {
  [CCButtonType.Toc]: 'M15.500 8a6 6 0 1 0 .5 3.500M16 4v4h-4',
  [CCButtonType.Image]: 'M2.500 4.500h15v11h-15zM2.500 13l4.500-4 4 3.500 2.500-2 4 3.500M13.500 7.500h.01',
  [CCButtonType.Signature]: 'M3 15.500h14M4 12l8-8 3 3-8 8H4z',
};
export const handleIcon = 'M7 6h.01M7 10h.01M7 14h.01M12 6h.01M12 10h.01M12 14h.01';
export const lockIcon = 'M5.500 9.500h9v7h-9zM7.500 9.500V6.500a2.500 2.500 0 0 1 5 0v3';
export const arrowIcon = 'M6 8.500l4 4 4-4';

/** Sizes in pixels: of the header with its buttons, its handle, the arrow of a list, and the round corners. */
export const CONTENT_CONTROL_TRACK_H = 20;
export const CONTENT_CONTROL_HEADER_MOVER_W = 15;
export const rectMoveWidthPx = 13;
export const rectComboWidthPx = 18;
export const activeRadius = 2;
export const hoverRadius = 0;
