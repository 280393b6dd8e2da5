import { computed, ref, shallowRef } from 'vue'
import { device } from '@/kit/device'
import { NoPosition, type Position } from '@/kit/location'
import { onPullDownRefresh, onShow, usePage } from '@/kit/pages'
import { insecureAdvice } from '@/kit/secure'
import { toast } from '@/kit/voices'
import type { AttendanceRecord } from '@/model/attendance'
import { $utils } from '@/services'
import { isRefusal, showFailure } from '@/services/failure'
import { AttendanceGeo } from './attendanceGeo'
import { clockIn, clockOut, getRecord } from './clocking'

/** The same button does the opposite next. Whoever taps twice mustn't take back his first tap. */
const PAUSE = 2000

function adviceFor(error: unknown): string {
  if (insecureAdvice) return insecureAdvice
  if (!(error instanceof NoPosition && error.isRefused)) return '暂时无法确定您的位置，请检查定位服务是否打开'
  return `没有位置权限，请在${device.system === 'web' ? '浏览器的网站设置' : '手机的系统设置'}中允许使用位置`
}

/** A member's day at a workspace, clocked at its offices or outside of them. */
export function useClock(isOutside: boolean) {
  const idCode = String(usePage().options.team ?? '')
  const record = shallowRef<AttendanceRecord>()
  const position = shallowRef<Position>()
  const isLoading = ref(false)
  const isClocking = ref(false)
  const noPosition = ref('')
  const mapUrl = ref('')

  const report = (step: string, error: unknown) => $utils.qnLogs.log(`${isOutside ? '外勤' : '内勤'}.${step}`, error)

  const offices = computed(() => (isOutside ? [] : (record.value?.groupMember?.memberOf.offices ?? [])))
  const office = computed(() => AttendanceGeo.getLastestOffice(offices.value, position.value))
  const isAway = computed(
    () => !!position.value && !!office.value && !AttendanceGeo.isInRange(office.value, position.value),
  )

  const clickInInfo = computed(() => AttendanceGeo.getClickInInfo(record.value))
  const clickOutInfo = computed(() => AttendanceGeo.getClickOutInfo(record.value))
  /** He hears so at once, and his place is for the map alone. */
  const isExempt = computed(() => !!record.value && !record.value.groupMember)
  const clickOperInfo = computed(() => {
    if (isLoading.value && !isExempt.value)
      return { description: '正在定位...', disabled: true, isOfficeOut: isOutside }
    // a record that didn't come says nothing about whether the member needs one
    if (!record.value) return { description: '考勤记录加载失败', disabled: true }
    return AttendanceGeo.getOperInfo(record.value, position.value, office.value, !isOutside)
  })
  const hint = computed(() => {
    if (isExempt.value) return ''
    if (isAway.value && !record.value?.isClockOut) return '走近考勤点后，请刷新位置'
    return noPosition.value || (record.value || isLoading.value ? '' : '请检查网络后重试')
  })

  async function loadRecord() {
    try {
      const { result } = await getRecord({ vars: { _tenant: { idCode } } })
      AttendanceGeo.fixAsServerDate(new Date(), result.nowOnServer)
      record.value = result
    } catch (error) {
      report('loadData.getRecord', error)
    }
  }

  async function locate() {
    try {
      position.value = await AttendanceGeo.getLocationSync()
      noPosition.value = ''
    } catch (error) {
      position.value = undefined
      noPosition.value = adviceFor(error)
      report('loadData.getLocationSync', error)
    }
  }

  async function load() {
    if (isLoading.value) return
    isLoading.value = true
    await loadRecord()
    await locate()
    isLoading.value = false
    const place = position.value ?? null
    mapUrl.value = AttendanceGeo.getMapUrl(place, office.value ?? place, offices.value)
  }

  async function clock(remark: string, onClocked: () => void) {
    if (isClocking.value || !record.value) return
    if (!position.value) return toast(noPosition.value)
    if (isOutside && !remark) return toast('请输入情况说明', { duration: 3000 })
    const { latitude, longitude } = position.value
    const vars = { object: { idCode: record.value.idCode }, isOutside, latitude, longitude }
    const isIn = clickOperInfo.value.kind === 'in'
    const succeed = () => {
      onClocked()
      if (!isOutside) toast(isIn ? '已签到' : '已签退')
    }
    isClocking.value = true
    try {
      await (isIn ? clockIn : clockOut)({ vars: isOutside ? { ...vars, remark } : vars })
      succeed()
      await loadRecord()
    } catch (error) {
      report('clickCard', error)
      // he may have clocked elsewhere, or only the answer was lost: told of a failure, he would tap again, and out
      await loadRecord()
      const isDone = isIn ? record.value.isClockIn : record.value.isClockOut
      if (isDone && !isRefusal(error)) succeed()
      else showFailure(error, isIn ? '签到失败' : '签退失败')
    }
    setTimeout(() => (isClocking.value = false), PAUSE)
  }

  // coming back to the app he may stand elsewhere, and on another day
  onShow(load)
  onPullDownRefresh(load)

  const isBusy = computed(() => isLoading.value || isClocking.value)
  return { clickInInfo, clickOutInfo, clickOperInfo, hint, mapUrl, isBusy, load, clock }
}
