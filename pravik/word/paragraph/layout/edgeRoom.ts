/**
 * What ends so little below the edge of its page, in millimetres, still fits. It is more than the distance that tables and
 * lines keep from what floats above them: otherwise rounding would decide about lines that fill their page exactly.
 */
export const edgeRoom = 0.0015;
