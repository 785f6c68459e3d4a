export type NumberFormat = 'count' | 'money';

/**
 * Writes one frame of a running figure: "1,234", or cents as "$1,234.56". A phone's locale service
 * takes too long for each frame.
 */
export function formatNumberFrame(format: NumberFormat, value: number): string {
  const whole = Math.round(value);
  const size = Math.abs(whole);
  const units = format === 'count' ? size : Math.floor(size / 100);
  const grouped = String(units).replace(/\B(?=(\d{3})+$)/g, ',');
  const sign = whole < 0 ? '-' : '';
  if (format === 'count') return `${sign}${grouped}`;
  return `${sign}$${grouped}.${String(size % 100).padStart(2, '0')}`;
}
