/** An amount with its decimal places, the whole part in groups of three digits: -1,234.50 */
export function moneyText(amount: number, precision = 2): string {
  const [whole, places] = amount.toFixed(precision).split('.')
  const grouped = whole!.replace(/\B(?=(\d{3})+$)/g, ',')
  return places ? `${grouped}.${places}` : grouped
}
