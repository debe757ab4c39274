import { writeFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, it } from 'vitest';
import { openBuiltPage } from './openBuiltPage';

let page: Page;
let close: () => Promise<void>;

beforeAll(async () => {
  ({ page, close } = await openBuiltPage('./conversation/page.tsx', () => '{}'));
});
afterAll(() => close());

it('scroll', async () => {
  const { summarize } = await import('/tmp/panelx/prof.mjs' as string);
  const cdp = await page.context().newCDPSession(page);
  await cdp.send('Performance.setTimeDomain', { timeDomain: 'threadTicks' });
  await cdp.send('Performance.enable');
  const metrics = async () =>
    Object.fromEntries((await cdp.send('Performance.getMetrics')).metrics.map((m) => [m.name, m.value])) as Record<
      string,
      number
    >;
  const scroll = async (label: string, speed: number, profile = false) => {
    const frames = page.evaluate(
      `(async () => { const list = []; let last = performance.now(); const end = last + 2600; window.longs=[]; const po = new PerformanceObserver(l=>window.longs.push(...l.getEntries().map(e=>Math.round(e.duration)))); po.observe({type:'longtask'}); while (performance.now() < end) { await conversation.frame(); const now = performance.now(); list.push(now-last); last = now; } return [Math.round(Math.max(...list)), list.length, window.longs] })()`,
    );
    if (profile) {
      await cdp.send('Profiler.enable');
      await cdp.send('Profiler.setSamplingInterval', { interval: 200 });
      await cdp.send('Profiler.start');
    }
    const a = await metrics();
    await cdp.send('Input.synthesizeScrollGesture', {
      x: 700,
      y: 300,
      yDistance: speed * 2,
      speed,
      gestureSourceType: 'mouse',
      preventFling: true,
    });
    const b = await metrics();
    console.log(
      label,
      speed,
      'task',
      ((b.TaskDuration! - a.TaskDuration!) * 1000).toFixed(0),
      'script',
      ((b.ScriptDuration! - a.ScriptDuration!) * 1000).toFixed(0),
      'layout',
      ((b.LayoutDuration! - a.LayoutDuration!) * 1000).toFixed(0),
      'style',
      ((b.RecalcStyleDuration! - a.RecalcStyleDuration!) * 1000).toFixed(0),
      'frames',
      JSON.stringify(await frames),
      await page.evaluate('Math.round(document.querySelector("#scrollbarchatitem, #plain").scrollTop)'),
    );
    if (profile) {
      const { profile: p } = await cdp.send('Profiler.stop');
      writeFileSync('/tmp/panelx/profile.txt', summarize(p, 70));
    }
  };
  await page.evaluate('conversation.showHome(50)');
  await page.evaluate('conversation.load(3, 20000)');
  await page.evaluate('conversation.open(3)');
  await page.evaluate('conversation.wait(2000)');
  for (const speed of [1000, 3000, 8000, 3000]) await scroll('list', speed);
  await scroll('list profiled', 3000, true);
  const html = (await page.evaluate(
    `(() => { const rows=[...document.querySelectorAll('article[id]')].map(r=>r.outerHTML.replace(/ id="[^"]*"/g,'')); const css=document.querySelector('#scrollbarchatitem').firstChild.className; let out=''; for(let i=0;i<20000;i++) out+=rows[i%rows.length]; return [out, document.querySelector('#scrollbarchatitem').className, css] })()`,
  )) as string[];
  for (const [name, count, style] of [
    ['plain500', 500, ''],
    ['plain20000cv', 20000, 'article{content-visibility:auto;contain-intrinsic-size:auto 60px}'],
  ] as const) {
    await page.evaluate(
      ([rows, box, region, count, style]) => {
        const all = document.createElement('template');
        all.innerHTML = rows as string;
        const some = [...all.content.children]
          .slice(0, count as number)
          .map((e) => e.outerHTML)
          .join('');
        document.body.innerHTML = `<style>${style}</style><div id="plain" class="${box}" style="height:600px;overflow:auto"><div class="${region}">${some}</div></div>`;
        const b = document.getElementById('plain')!;
        b.scrollTop = b.scrollHeight;
      },
      [...html, count, style] as const,
    );
    await page.evaluate('conversation.wait(2000)');
    for (const speed of [1000, 3000, 8000, 3000]) await scroll(name, speed);
  }
});
