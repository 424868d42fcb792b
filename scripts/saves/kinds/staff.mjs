export const staff = {
  staff: {
    isOnce: true,
    form: 'pages/mine/staff-list',
    url: 'pages/mine/staff-list',
    call: '/staff/add',
    count: (books, mark) => books.accounts.filter(({ realName }) => realName === mark).length,
    twin: (values, mark) => ({ ...values, realName: mark, mobile: '15800138124' }),
    button: ({ top }) => top.getByRole('dialog', { name: '新增员工' }).getByRole('button', { name: '保存' }),
    async fill({ top }, mark) {
      await top.getByRole('button', { name: '新增', exact: true }).click()
      const sheet = top.getByRole('dialog', { name: '新增员工' })
      await sheet.getByLabel('手机号').fill('15800138123')
      await sheet.getByPlaceholder('真实姓名').fill(mark)
      await sheet.getByPlaceholder('新增必填').fill('abc12345')
    },
  },
}
