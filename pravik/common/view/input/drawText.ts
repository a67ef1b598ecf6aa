const drawInterval = 20;

/** A drawing that waits until the burst of typing allows it. */
export interface TextDrawRequest {
  _renderText(position: number): void;
}

/**
 * Typing locks the drawing of text; the timer unlocks it. Drawing code that meets the lock leaves its request here, so
 * that a burst of characters is drawn once for each tick of the timer.
 */
export const textDraw = {
  LOCK_DRAW: false,
  TEXT_DRAW_INSTANCE: null as TextDrawRequest | null,
  TEXT_DRAW_INSTANCE_POS: 0,
  renderIntervalId: null as ReturnType<typeof setInterval> | null,
};

function drawWaitingText(): void {
  textDraw.LOCK_DRAW = false;
  const { TEXT_DRAW_INSTANCE: instance, TEXT_DRAW_INSTANCE_POS: position } = textDraw;
  if (!instance) return;
  textDraw.TEXT_DRAW_INSTANCE = null;
  textDraw.TEXT_DRAW_INSTANCE_POS = 0;
  instance._renderText(position);
}

export function StartIntervalDrawText(isStart: boolean): void {
  if (textDraw.renderIntervalId !== null) clearInterval(textDraw.renderIntervalId);
  textDraw.renderIntervalId = isStart ? setInterval(drawWaitingText, drawInterval) : null;
  // Without the timer nobody would unlock the drawing.
  if (!isStart) drawWaitingText();
}
