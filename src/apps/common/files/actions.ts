import type { ResultOf } from '@/model/codes'
import * as codes from '@/model/files'
import { $utils } from '@/services'
import type { ParamsOf } from '@/services/params'
import type { Reply } from '@/services/reply'

type Call<C> = (params: ParamsOf<C>) => Promise<Reply<ResultOf<C>>>
const { executeBffAction } = $utils.uiService

export const beginUpload: Call<typeof codes.beginUpload> = params => executeBffAction(codes.beginUpload, params)
export const endUpload: Call<typeof codes.endUpload> = params => executeBffAction(codes.endUpload, params)
export const download: Call<typeof codes.downloadFile> = params => executeBffAction(codes.downloadFile, params)
