/** Whether picked-up formatting waits for text: for one selection, or for one after the other. */
export const c_oKweFormatPainterState = { kOff: 0, kOn: 1, kMultiple: 2 } as const;
