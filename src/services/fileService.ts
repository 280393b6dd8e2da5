import { networkTimeouts } from '@/app/config'
import { assetUrl } from '@/kit/assets'
import { compressPicture } from '@/kit/pictures'
import { storage } from '@/kit/storage'
import { uploader } from '@/kit/upload'
import { beginUpload, endUpload, type FileToUpload, type UploadResult } from '@/model/files'
import { executeBffAction } from './calls'
import { Failure } from './failure'
import { TOKEN_KEY } from './gateway'

export interface UploadRequest extends Omit<FileToUpload, 'size'> {
  /** a file of this device, as the pickers hand it over */
  localUrl: string
  onProgress?: (progress: { progress: number }) => void
}

const FAILED = '上传附件失败'

/** Moves files between this device and the server's storage. */
export const FileService = {
  compressImage: compressPicture,

  async uploadToUrl({ localUrl, onProgress, ...described }: UploadRequest): Promise<UploadResult> {
    const file = await (await fetch(localUrl)).blob()
    const object = { ...described, size: file.size }
    const { result: begun } = await executeBffAction(beginUpload, { vars: { object } })
    const { status } = await uploader.put({
      url: assetUrl(begun.url),
      file,
      headers: { 'Sorvik-Token': storage.get<string>(TOKEN_KEY) ?? '' },
      timeout: networkTimeouts.uploadFile,
      onProgress: percent => onProgress?.({ progress: percent }),
    })
    if (status !== 200) throw new Failure(FAILED)
    return (await executeBffAction(endUpload, { vars: { object: { idCode: begun.idCode } } })).result
  },
}
