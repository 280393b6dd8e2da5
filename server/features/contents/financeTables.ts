import type { Budget } from '@/model/finance'
import { tables, triggers } from '../../db'

tables(`
  CREATE TABLE IF NOT EXISTS financeEntries (
    idCode TEXT PRIMARY KEY, content TEXT NOT NULL, creator TEXT NOT NULL, saved INTEGER NOT NULL DEFAULT 0,
    isPay INTEGER NOT NULL DEFAULT 1, value REAL NOT NULL DEFAULT 0, type TEXT, remark TEXT NOT NULL DEFAULT '',
    time INTEGER NOT NULL DEFAULT 0, data TEXT NOT NULL DEFAULT '{}'
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS financeEntries_by_content ON financeEntries (content, time);
  CREATE INDEX IF NOT EXISTS financeEntries_unsaved ON financeEntries (time) WHERE saved = 0;
  CREATE TABLE IF NOT EXISTS financeRefers (
    idCode TEXT PRIMARY KEY, content TEXT NOT NULL, referTo TEXT NOT NULL, sumMode INTEGER NOT NULL DEFAULT 0,
    exchange INTEGER NOT NULL DEFAULT 0, UNIQUE (content, referTo)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS budgetTypes (
    idCode TEXT PRIMARY KEY, tenant TEXT NOT NULL, isPay INTEGER NOT NULL, parent TEXT, name TEXT NOT NULL, price REAL,
    remark TEXT NOT NULL DEFAULT ''
  );
  -- the limits of a content that its creator knows to be passed
  CREATE TABLE IF NOT EXISTS financeWarned (content TEXT PRIMARY KEY, warnings TEXT NOT NULL) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS budgetTypes_by_tenant ON budgetTypes (tenant);
`)
triggers(`
  CREATE TRIGGER IF NOT EXISTS finance_goes AFTER DELETE ON contentLinks BEGIN
    DELETE FROM financeEntries WHERE content = OLD.content;
    DELETE FROM financeWarned WHERE content = OLD.content;
    DELETE FROM financeRefers WHERE OLD.content IN (content, referTo);
  END;
`)

export interface EntryRow {
  idCode: string
  content: string
  creator: string
  /** 0: prepared only */
  saved: number
  isPay: number
  value: number
  /** a category of the workspace */
  type: string | null
  remark: string
  time: number
  /** its files */
  data: string
}

export interface ReferRow {
  idCode: string
  content: string
  referTo: string
  sumMode: number
  exchange: number
}

export interface BudgetTypeRow {
  idCode: string
  tenant: string
  isPay: number
  parent: string | null
  name: string
  price: number | null
  remark: string
}

/** Fields of a finance content that lie in its link. */
export type StoredBudget = Partial<Budget>
