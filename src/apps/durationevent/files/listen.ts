import { dispatch } from '@/apps/actions'
import { audioPlayer } from '@/kit/audioPlayer'
import { recorder, type Recording } from '@/kit/recorder'
import { insecureAdvice } from '@/kit/secure'
import { toast } from '@/kit/voices'
import { $utils } from '@/services'

/** Records from now on. Undefined when the user doesn't let us listen, or nothing can; he has been told then. */
export async function listen(longest: number): Promise<Recording | undefined> {
  if ((await dispatch('apps/common/requestPermissions', ['android.permission.RECORD_AUDIO'])) !== 1) return
  // it would be in the recording
  audioPlayer.stop()
  try {
    return await recorder.start(longest)
  } catch (error) {
    $utils.qnLogs.log('录音出错', error)
    const isRefused = (error as Error).name === 'NotAllowedError'
    const advice = isRefused ? '您未开启麦克风权限，请在权限设置页面开启麦克风权限' : '系统麦克风已关闭'
    toast(insecureAdvice || advice)
  }
}
