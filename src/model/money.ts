/** An amount with its decimal places, the whole part in groups of three digits: -1,234.50 */
export function moneyText(amount: number, precision = 2): string {
  // what rounds to nothing has no sign
  const [whole, places] = (Number(amount.toFixed(precision)) || 0).toFixed(precision).split('.')
  const grouped = whole!.replace(/\B(?=(\d{3})+$)/g, ',')
  return places ? `${grouped}.${places}` : grouped
}
