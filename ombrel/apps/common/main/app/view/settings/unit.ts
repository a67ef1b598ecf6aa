/*
 * Keeps the chosen unit of measurement in Metric and in local storage. A choice is set, stored and
 * then announced; restoring reads it back without an event and takes the default if the stored
 * number matches no known unit.
 */
import { localStorage } from '../../../lib/core/localStorage.ts';
import { NotificationCenter } from '../../../lib/core/NotificationCenter.ts';
import { Metric, type MetricUnit } from '../../../lib/util/Metric.ts';

const unitKey = (): string => `${localStorage.getPrefix()}settings-unit`;

/** Takes the unit that was chosen last. */
export function restoreMetricUnit(): void {
  const unit = localStorage.getItemAsInt(unitKey(), Metric.getDefaultMetric());
  const known = Object.values(Metric.c_MetricUnits).find((one) => one === unit);
  Metric.setCurrentMetric(known ?? Metric.getDefaultMetric());
}

export function chooseMetricUnit(unit: MetricUnit): void {
  // Set before the event below, so that listeners already find the new unit in Metric.
  Metric.setCurrentMetric(unit);
  localStorage.setItem(unitKey(), unit);
  NotificationCenter.trigger('settings:unitschanged');
}
