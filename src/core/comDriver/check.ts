/** Whether a text looks like what the forms ask for; who it belongs to is the server's to know. */
export const checkNumber = (text: string) => /^\d+(\.\d*)?$/.test(text)
export const checkMobile = (text: string) => checkNumber(text) && text.length >= 10
export const phone = (text: string) => text.length === 11
export const email = (text: string) =>
  /^[a-z\d]+([._][a-z\d]+)*@[a-z\d]+([._][a-z\d]+)*\.[a-z]{2,3}$/i.test(text)
