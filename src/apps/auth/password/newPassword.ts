const MIN_LENGTH = 6

/** What is wrong with a new password; empty when it may be sent. */
export function passwordFault(password: string, repeat = password): string {
  if (password.length < MIN_LENGTH) return `密码不能少于${MIN_LENGTH}位`
  return repeat === password ? '' : '两次密码输入不一致'
}
