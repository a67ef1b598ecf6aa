// The places of a slide that drawings take. The numbers travel in files and change logs: append, never renumber.

export const phType_title = 0;
export const phType_body = 1;
export const phType_ctrTitle = 2;
export const phType_subTitle = 3;
export const phType_dt = 4;
export const phType_sldNum = 5;
export const phType_ftr = 6;
export const phType_hdr = 7;
export const phType_obj = 8;
export const phType_chart = 9;
export const phType_tbl = 10;
export const phType_clipArt = 11;
export const phType_dgm = 12;
export const phType_media = 13;
export const phType_sldImg = 14;
export const phType_pic = 15;

/** What drawings of a presentation stand on. */
export const TYPE_KIND = { SLIDE: 0, LAYOUT: 1, MASTER: 2, NOTES: 3, NOTES_MASTER: 4 } as const;
