/** The people who sign in as staff. */
export const staff = {
  wang: { id: 345, name: '王芳' },
  li: { id: 346, name: '李建国' },
  chen: { id: 347, name: '陈小明' },
  zhou: { id: 348, name: '周晓燕' },
}
