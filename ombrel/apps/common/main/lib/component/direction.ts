/** Whether the interface is laid out from right to left. */
export const isRTL = (): boolean => document.documentElement.dir === 'rtl' || document.body.classList.contains('rtl');
