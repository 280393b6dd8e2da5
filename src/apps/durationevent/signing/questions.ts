import { modal } from '@/kit/voices'

export const WITHDRAW = '是否取消发起的签约？'

export const isSure = async (content: string) =>
  (await modal({ title: '确认', content, cancelText: '否', confirmText: '是' })).confirm
