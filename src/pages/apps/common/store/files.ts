/*
 * Hands the start of an upload, its end and a download to the server, each under its own code.
 * Replies come back as they are, and a failure rejects to the caller because nothing is caught
 * here.
 */
import * as codes from '@/model/files'
import { $utils } from '@/services'
import type { CallParams } from '@/services/params'
import type { Reply } from '@/services/reply'

type Call<C> = (params: CallParams) => Promise<Reply<C>>
const { executeBffAction } = $utils.uiService

export const beginUpload: Call<codes.BegunUpload> = params => executeBffAction(codes.beginUpload, params as never)
export const endUpload: Call<codes.UploadResult> = params => executeBffAction(codes.endUpload, params as never)
export const download: Call<{ url: string; filename: string }> = params =>
  executeBffAction(codes.downloadFile, params as never)
