import { modal } from '@/kit/voices'

/** An event that people work in already loses nothing by it, and the question says so. */
export async function askToApply(title = '', isFilling = false): Promise<boolean> {
  const kept = isFilling ? '\n已有的标题、说明和封面保持不变，模版的内容会加在后面。' : ''
  return (await modal({ title: '询问', content: `确定要应用模版 ${title} 吗?${kept}` })).confirm
}
