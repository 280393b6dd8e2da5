import readSheets from 'read-excel-file/browser'

/** All sheets of a workbook, read beside the page. */
export const readXlsx = (bytes: ArrayBuffer) => readSheets(new Blob([bytes]))
