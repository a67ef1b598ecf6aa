/** The causes for which controls are disabled. A control lists those that it obeys in its `lock` option. */
const causes = [
  'viewMode',
  'viewFormMode',
  'previewReviewMode',
  'docLockView',
  'docLockRead',
  'docLockForms',
  'docLockComments',
  'docLockReview',
  'macrosStopped',
  'selRangeEdit',
  'editFormula',
  'Objects',
] as const;

export type LockCause = (typeof causes)[number];

export const enumLock = Object.fromEntries(causes.map((cause) => [cause, cause])) as { [Cause in LockCause]: Cause };
