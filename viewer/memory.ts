/** Gigabytes of the device, roughly. Few browsers tell. */
export const { deviceMemory = 4 } = navigator as { deviceMemory?: number };
