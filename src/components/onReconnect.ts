import { onUnmounted } from 'vue'
import { push } from '@/kit/push'

/** What couldn't be had without the server is asked for again once it is back. */
export const onReconnect = (askAgain: () => unknown) => onUnmounted(push.onConnect(askAgain))
