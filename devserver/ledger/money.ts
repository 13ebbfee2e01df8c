export const money = (value: number) => Math.round(value * 100) / 100 || 0
