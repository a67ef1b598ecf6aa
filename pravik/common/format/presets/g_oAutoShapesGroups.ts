/** The groups of the shape gallery, in order. */
export const g_oAutoShapesGroups = [
  'Basic shapes',
  'Figured arrows',
  'Math',
  'Charts',
  'Stars & Ribbons',
  'Callouts',
  'Buttons',
  'Rectangles',
  'Lines',
] as const;
