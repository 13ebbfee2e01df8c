const EMAIL = /^[a-z\d]+([._][a-z\d]+)*@[a-z\d]+([._][a-z\d]+)*\.[a-z]{2,3}$/i

/** These functions only check the format, and `phone` only the length. */
export const checkNumber = (text: string) => /^\d+(\.\d*)?$/.test(text)
export const checkMobile = (text: string) => checkNumber(text) && text.length >= 10
export const phone = (text: string) => text.length === 11
export const email = (text: string) => EMAIL.test(text)
