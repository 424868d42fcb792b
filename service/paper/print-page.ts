/**
 * The page that shows documents as they are printed. Its keys stand behind the "#", so no server's log
 * holds a token; it asks for its sheets itself and shows them as pictures, in which nothing can run.
 */
export const printPage = `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>打印</title>
<style>
body { margin: 0; padding: 16px; color: #50565e; font: 13px/1.6 sans-serif; text-align: center; background: #e3eaec }
img { display: block; max-width: 100%; margin: 0 auto 16px; background: #fff; box-shadow: 0 2px 14px rgba(20, 50, 60, .16) }
p { margin: 0 0 12px }
@media print { body { padding: 0; background: #fff } p { display: none } img { margin: 0 auto; box-shadow: none } }
</style>
<body>
<script>
const keys = Object.fromEntries(new URLSearchParams(location.hash.split('?')[1]))
const { token = '', ...rest } = keys
const headers = token ? { Authorization: 'Bearer ' + token } : {}

/** Many tasks with one outcome say so once. */
function say(text) {
  if (document.body.firstElementChild.textContent === text) return
  const line = document.createElement('p')
  line.textContent = text
  document.body.prepend(line)
}

async function call(path, options) {
  const reply = await fetch(path, { headers, ...options })
    .then((response) => (response.ok ? response.json() : Promise.reject()))
    .catch(() => ({ code: -1, message: '加载失败，请稍后重试' }))
  if (reply.code) throw new Error(reply.message)
  return reply.data
}

async function show() {
  const { note, sheets, tasks } = await call('/tenant/print/sheets?' + new URLSearchParams(rest))
  for (const sheet of sheets) {
    const picture = document.createElement('img')
    picture.src = 'data:image/svg+xml,' + encodeURIComponent(sheet)
    document.body.append(picture)
  }
  say(note)
  for (const task of tasks) {
    const body = JSON.stringify(task)
    const path = '/tenant/settings/basic/print-setting/print-task/submit'
    const type = { 'Content-Type': 'application/json' }
    const { state, taskMsg } = await call(path, { method: 'POST', body, headers: { ...headers, ...type } })
    say(state === 3 || state === 4 ? '打印失败：' + taskMsg : '打印任务已下发')
  }
}

show().catch((error) => say(error.message))
</script>
`
