/** Clients take these out of what somebody looks for, so it is found without them. */
const LEFT_OUT = ["''", '"', ';', '\\']
const plain = (sql: string) => LEFT_OUT.reduce((text, sign) => `replace(${text}, '${sign}', '')`, `lower(${sql})`)

/** SQL: a text holds the words that somebody looks for, in whatever letters he types them. */
export const holds = (text: string, words: string) => `instr(${plain(text)}, ${plain(words)}) > 0`
