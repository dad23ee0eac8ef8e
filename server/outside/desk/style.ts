/**
 * Lays out the desk as a sticky column of links beside a main column of at most 1200px for tables
 * and forms. Up to 760px wide, the links become a bar that scrolls sideways and table rows become
 * blocks. The head row is hidden there, so a cell shows its heading from its own data-head
 * attribute, which the markup must supply; an empty data-head shows none, and an empty cell
 * vanishes. The narrow rules stand last because they override earlier ones of equal weight.
 * Colours such as --line and --accent are used but not set here, so the page must define them.
 */
export const style = `
body{display:flex;min-height:100dvh}
nav{display:flex;flex-direction:column;gap:4px;width:208px;flex:none;padding:24px 12px;background:#fff;border-right:1px solid var(--line);position:sticky;top:0;height:100dvh;overflow-y:auto}
nav strong{padding:0 12px 16px;font-size:18px}
nav a{display:flex;align-items:center;justify-content:space-between;min-height:44px;padding:0 12px;border-radius:8px;color:var(--ink-2);white-space:nowrap}
nav a:hover{background:var(--ground)}
nav a[aria-current]{background:var(--ground);color:var(--ink);font-weight:600}
nav b{min-width:20px;padding:0 6px;border-radius:10px;background:var(--accent);color:#fff;font-size:12px;font-weight:500;text-align:center;line-height:20px}
nav form{margin-top:auto}nav form button{width:100%;background:none;color:var(--ink-3)}
main{flex:1;min-width:0;max-width:1200px;padding:32px;display:grid;gap:20px;align-content:start}
.said{padding:12px 16px;border-radius:12px;background:#e8f7ee;color:#0a7a3f}
.said[role=alert]{background:#fdeee9;color:#c93a0a}
.empty{padding:64px 16px;border-radius:12px;background:#fff;color:var(--ink-3);text-align:center}
table{width:100%;border-collapse:separate;border-spacing:0;background:#fff;border-radius:12px;overflow:hidden}
th,td{padding:12px 16px;text-align:left;border-bottom:1px solid var(--line);overflow-wrap:anywhere}
th{color:var(--ink-3);font-weight:400;font-size:12px;white-space:nowrap}
tr:last-child td{border-bottom:0}
td .amount,td .whole{white-space:nowrap}
main form{display:flex;flex-wrap:wrap;align-items:center;gap:8px}
td form{display:inline-flex;margin:0 8px 4px 0}
td button{min-height:32px;padding:0 14px;white-space:nowrap}
main input,main select,main textarea{height:32px;padding:0 10px;border:1px solid var(--line);border-radius:8px;background:#fff}
main textarea{width:200px;height:60px;padding:6px 10px;font:inherit}
main>form input,main>form select{height:44px;border-radius:12px;padding:0 14px;font-size:16px}
main>.search input{flex:1 1 200px;max-width:360px;border-radius:22px;padding:0 18px}
.search a,.turn a{display:inline-flex;align-items:center;min-height:44px;padding:0 12px;color:var(--accent)}
.turn{display:flex;align-items:center;justify-content:center;gap:12px;color:var(--ink-3)}
.warning{color:#c93a0a;font-size:12px}
.long{white-space:pre-wrap}
td img{display:block;max-width:min(160px,100%);max-height:120px;border-radius:8px}
.door{display:grid;gap:12px;width:min(320px,88vw);margin:20vh auto auto;padding:32px 24px;border-radius:16px;background:#fff}
.door input{height:44px;padding:0 14px;border:1px solid var(--line);border-radius:12px;font-size:16px}
.door [role=alert]{color:var(--accent)}
@media(max-width:760px){
body{display:block}
nav{flex-direction:row;align-items:center;width:auto;height:auto;padding:8px 12px;overflow-x:auto;border:0;z-index:1}
nav strong{display:none}nav a{gap:6px}nav form{margin:0 0 0 auto}nav form button{padding:0 12px;white-space:nowrap}
main{padding:16px}
thead{display:none}tr{display:block;padding:8px 0;border-bottom:1px solid var(--line)}tr:last-child{border:0}
td{display:flex;gap:12px;padding:6px 16px;border:0}td::before{content:attr(data-head);flex:0 0 72px;color:var(--ink-3)}
td a{min-width:0}td:empty{display:none}
td:last-child:not([data-head])::before,td[data-head=""]::before{display:none}
}
`
