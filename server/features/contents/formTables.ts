import { tables } from '../../db'

tables(`
  CREATE TABLE IF NOT EXISTS forms (
    idCode TEXT PRIMARY KEY, owner TEXT NOT NULL, title TEXT NOT NULL, creator TEXT NOT NULL,
    isDesigner INTEGER NOT NULL DEFAULT 0, isList INTEGER NOT NULL DEFAULT 0
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS formFields (
    place INTEGER PRIMARY KEY AUTOINCREMENT, idCode TEXT NOT NULL UNIQUE, form TEXT NOT NULL, name TEXT NOT NULL,
    key TEXT NOT NULL, type TEXT NOT NULL, options TEXT NOT NULL DEFAULT '[]'
  );
  CREATE INDEX IF NOT EXISTS formFields_by_form ON formFields (form, place);
`)

/** A form belongs to a workspace. */
export interface FormRow {
  idCode: string
  owner: string
  title: string
  creator: string
  isDesigner: number
  isList: number
}

export interface FormFieldRow {
  idCode: string
  form: string
  name: string
  key: string
  type: string
  /** the choices, as JSON */
  options: string
}
