/*
 * Renders a two-axis chart with echarts: quantities as a line against the left axis, amounts as
 * bars against the right one. `drawChart` takes the chart already bound to the element, or has
 * `createChart` make one, and then hands it a complete set of options. The instance that echarts
 * keeps for the element is the only state between calls, so repeated draws share one chart and one
 * resize observer.
 */
import { BarChart, LineChart } from 'echarts/charts'
import { GridComponent, LegendComponent, TooltipComponent } from 'echarts/components'
import { getInstanceByDom, init, use } from 'echarts/core'
import { CanvasRenderer } from 'echarts/renderers'

// `echarts/core` brings no chart types, components or renderer of its own. Whatever the options
// below use must be registered here first, or it is not drawn.
use([BarChart, LineChart, GridComponent, LegendComponent, TooltipComponent, CanvasRenderer])

export interface Series {
  name: string
  /**
   * One value for each label, in the same order: `values[0]` is drawn at `labels[0]`.
   */
  values: number[]
}

/** Draws quantities as a line and amounts as bars. Replaces an earlier chart in the same element. */
export function drawChart(element: HTMLElement, labels: string[], quantity: Series, sumto: Series) {
  const text = { color: '#646e7b' }
  const lines = { lineStyle: { color: '#eceff2' } }
  const chart = getInstanceByDom(element) ?? createChart(element)
  // Colours go to the series in order, orange to the line and blue to the bars, so swapping the
  // series swaps the colours. With `notMerge`, nothing of the previous options survives.
  chart.setOption(
    {
      color: ['#ff821a', '#1eb3e0'],
      grid: { top: 56, right: 12, bottom: 8, left: 12, containLabel: true },
      legend: { top: 4, textStyle: text },
      tooltip: { trigger: 'axis', confine: true },
      xAxis: {
        type: 'category',
        data: labels,
        axisTick: { alignWithLabel: true },
        axisLabel: text,
      },
      yAxis: [
        {
          type: 'value',
          name: quantity.name,
          nameTextStyle: text,
          axisLabel: text,
          splitLine: lines,
        },
        {
          type: 'value',
          name: sumto.name,
          nameTextStyle: text,
          axisLabel: { ...text, formatter: '¥{value}' },
          splitLine: { show: false },
        },
      ],
      series: [
        { type: 'line', name: quantity.name, data: quantity.values, z: 3 },
        {
          type: 'bar',
          name: sumto.name,
          data: sumto.values,
          yAxisIndex: 1,
          barMaxWidth: 18,
          itemStyle: { borderRadius: [4, 4, 0, 0] },
        },
      ],
    },
    { notMerge: true },
  )
}

/** Creates a chart that follows the size of its element, e.g. when the phone is turned. */
function createChart(element: HTMLElement) {
  const chart = init(element)
  new ResizeObserver(() => chart.resize()).observe(element)
  return chart
}
