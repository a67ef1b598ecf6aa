const turn = 2 * Math.PI;

/** The angle within one turn: from 0 on, and below 2π. */
export function normalizeRotate(angle: number): number {
  const rest = angle % turn;
  // A tiny negative angle and a full turn come to a full turn again.
  const positive = rest < 0 ? rest + turn : rest;
  return positive >= turn ? 0 : positive;
}

/** The upright box around a frame that is turned about its centre. */
export function boxOfTurned(x: number, y: number, width: number, height: number, angle: number) {
  const [sin, cos] = [Math.abs(Math.sin(angle)), Math.abs(Math.cos(angle))];
  const [centreX, centreY] = [x + width / 2, y + height / 2];
  const [w, h] = [(width * cos + height * sin) / 2, (width * sin + height * cos) / 2];
  return { left: centreX - w, top: centreY - h, right: centreX + w, bottom: centreY + h };
}

/**
 * Whether a turned drawing still lies about as it stands: its width is nearer to the horizontal than its height. Otherwise
 * its bounds are as wide as the drawing is high.
 */
export function checkNormalRotate(angle: number): boolean {
  const quarters = normalizeRotate(angle) / (Math.PI / 4);
  return quarters < 1 || (quarters >= 3 && quarters < 5) || quarters >= 7;
}
