import { deviceMemory } from './memory.ts';

/** A phone has one processor for all, and a battery. */
export const isPhone = matchMedia('(pointer: coarse)').matches;

/** Whether much can be kept ready for the next document. */
export const isRoomy = deviceMemory >= 8 && !isPhone;
