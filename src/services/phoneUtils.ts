/** The makers, device types and client types by which the server tells phones apart. */
const makers = {
  MANUFACTURER_APPLE: 'APPLE',
  MANUFACTURER_HUAWEI: 'HUAWEI',
  MANUFACTURER_HONOR: 'HONOR',
  MANUFACTURER_XIAOMI: 'Xiaomi',
  MANUFACTURER_OPPO: 'OPPO',
  MANUFACTURER_ONEPLUS: 'OnePlus',
  MANUFACTURER_REALME: 'realme',
  MANUFACTURER_VIVO: 'vivo',
  MANUFACTURER_MOBILE: 'mobile',
  MANUFACTURER_H5: 'H5',
  MANUFACTURER_MP: 'MP',
} as const

/**
 * getDeviceType returns only 11 to 17 and 91 of these; the other numbers just pass through
 * phoneUtils.
 */
const deviceTypes = {
  DEVICETYPE_IPHONE: 1,
  DEVICETYPE_IPAD: 2,
  DEVICETYPE_IOS: 9,
  DEVICETYPE_HUAWEI: 11,
  DEVICETYPE_HONOR: 12,
  DEVICETYPE_XIAOMI: 13,
  DEVICETYPE_OPPO: 14,
  DEVICETYPE_ONEPLUS: 15,
  DEVICETYPE_REALME: 16,
  DEVICETYPE_VIVO: 17,
  DEVICETYPE_ANDROID: 91,
  DEVICETYPE_MOBILE: 99,
  DEVICETYPE_H5: 101,
  DEVICETYPE_MP: 201,
} as const

const clientTypes = {
  CLIENTTYPE_H5: 0,
  CLIENTTYPE_APP: 1,
  CLIENTTYPE_MP: 2,
  CLIENTTYPE_VNT_H5: 10,
  CLIENTTYPE_VNT_APP: 11,
  CLIENTTYPE_VNT_MP: 12,
} as const

/**
 * Ignores case, so "XIAOMI" equals "Xiaomi". A missing manufacturer gives undefined, which equals
 * no name.
 */
const same = (a: string | null | undefined, b: string) => a?.toUpperCase() === b.toUpperCase()
/**
 * The names are fixed when phoneUtils is built, the manufacturer comes with each call. A name has
 * to match as a whole, not just its beginning.
 */
const isMaker =
  (...names: string[]) =>
  (manufacturer?: string | null) =>
    names.some(name => same(manufacturer, name))

/**
 * A maker without a row here counts as plain Android, so a new one needs a row besides its own
 * predicate.
 */
const typeByMaker: [string, number][] = [
  [makers.MANUFACTURER_HUAWEI, deviceTypes.DEVICETYPE_HUAWEI],
  [makers.MANUFACTURER_HONOR, deviceTypes.DEVICETYPE_HONOR],
  [makers.MANUFACTURER_XIAOMI, deviceTypes.DEVICETYPE_XIAOMI],
  [makers.MANUFACTURER_OPPO, deviceTypes.DEVICETYPE_OPPO],
  [makers.MANUFACTURER_ONEPLUS, deviceTypes.DEVICETYPE_ONEPLUS],
  [makers.MANUFACTURER_REALME, deviceTypes.DEVICETYPE_REALME],
  [makers.MANUFACTURER_VIVO, deviceTypes.DEVICETYPE_VIVO],
]

/**
 * The tables share one object with the functions, and a later key would silently replace an equal
 * earlier one: keep the prefixes distinct.
 */
export const phoneUtils = {
  ...makers,
  ...deviceTypes,
  ...clientTypes,
  // "oneplus" gives 15 and "realme" 16, though isOPDevice puts both with OPPO, whose number is 14.
  getDeviceType: (manufacturer: string) =>
    typeByMaker.find(([name]) => same(manufacturer, name))?.[1] ?? deviceTypes.DEVICETYPE_ANDROID,
  isHWDevice: isMaker(makers.MANUFACTURER_HUAWEI),
  isHODevice: isMaker(makers.MANUFACTURER_HONOR),
  isXMDevice: isMaker(makers.MANUFACTURER_XIAOMI),
  isOPDevice: isMaker(makers.MANUFACTURER_OPPO, makers.MANUFACTURER_ONEPLUS, makers.MANUFACTURER_REALME),
  isOnePlusDevice: isMaker(makers.MANUFACTURER_ONEPLUS),
  isRealmeDevice: isMaker(makers.MANUFACTURER_REALME),
  isVVDevice: isMaker(makers.MANUFACTURER_VIVO),
}
