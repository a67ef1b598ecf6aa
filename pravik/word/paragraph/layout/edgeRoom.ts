/**
 * What ends so little below the edge of its page, in millimetres, still fits. It is less than the distance that tables and
 * lines keep from what stands above them: otherwise rounding would decide about those that fill their page exactly.
 */
export const edgeRoom = 0.0005;
