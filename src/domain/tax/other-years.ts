/**
 * Says that the app lacks figures for a year, so that those of another one counted: "2027 mileage
 * rates are not configured yet; using 2026 rates."
 */
export function otherYearNote(year: string, figures: string, usedYear: string): string {
  const yet = usedYear < year ? ' yet' : '';
  const noun = figures.slice(figures.lastIndexOf(' ') + 1);
  return `${year} ${figures} are not configured${yet}; using ${usedYear} ${noun}.`;
}
