import { modal } from '@/kit/voices'

/** Whoever leaves what he hasn't saved is asked first. */
export const mayDiscard = async () => (await modal({ title: '询问', content: '内容还没有保存，确定放弃吗？' })).confirm
