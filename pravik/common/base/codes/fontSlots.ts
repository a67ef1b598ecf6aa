// The font slots of a text: each character uses one. A run's slots are joined as bits.

export const fontslot_None = 0;
export const fontslot_ASCII = 1;
export const fontslot_EastAsia = 2;
export const fontslot_CS = 4;
export const fontslot_HAnsi = 8;
export const fontslot_Unknown = 16;
